/** A sound that is heard. */
export interface Playing {
  /** Settles when the sound is over, by itself or by `stop`. */
  readonly ended: Promise<void>
  stop(): void
}

/** Seconds in which a stopped sound fades: cut off, it would crack. */
const fade = 0.008

/** @param stretch where in the sound to begin, and how much of it to play, in seconds */
export function play(
  source: AudioBufferSourceNode,
  into: AudioNode,
  ...stretch: [from?: number, length?: number]
): Playing {
  const { context } = into
  const fader = context.createGain()
  source.connect(fader).connect(into)
  const ended = new Promise<void>(resolve => {
    source.onended = () => {
      fader.disconnect()
      resolve()
    }
  })
  source.start(0, ...stretch)
  const stop = () => {
    fader.gain.setTargetAtTime(0, context.currentTime, fade / 4)
    source.stop(context.currentTime + fade)
  }
  return context.state === 'running' ? { ended, stop } : whileAsleep(source, { ended, stop })
}

/**
 * Before the student's first press the page may not sound, and the context's time stands still. A program that waits
 * for the end goes on all the same; what is not over at the press is heard from there on.
 */
function whileAsleep({ context, buffer }: AudioBufferSourceNode, { ended, stop }: Playing): Playing {
  // The press may have come in the page around this one.
  void (context as AudioContext).resume()
  let end = () => {}
  const silence = new Promise<void>(resolve => {
    end = resolve
  })
  const timer = setTimeout(
    () => {
      if (context.state === 'running') return
      stop()
      end()
    },
    (buffer?.duration ?? 0) * 1000,
  )
  return {
    ended: Promise.race([ended, silence]),
    stop() {
      clearTimeout(timer)
      stop()
      end()
    },
  }
}
