import { joinBlocks, openMicrophone } from '#common/microphone'
import { sharedAudioContext } from './shared-audio-context'
import { computeChunkedRMS, heardPart, levelSize } from './wave-levels'

/** One channel from the microphone. */
export interface Recording {
  samples: Float32Array<ArrayBuffer>
  sampleRate: number
  levels: number[]
  /** What of it is worth keeping, as fractions. */
  trimStart: number
  trimEnd: number
}

/** Listens from `startListening` to `dispose`, and keeps what it hears from `startRecording` to `stop`. */
export class SoundRecorder {
  readonly #ending = new AbortController()
  #kept: Float32Array[] | undefined
  #sampleRate = 0

  /**
   * @param onLevel gets how loud it is, from 0 to 1, more than 40 times a second
   * @param onError called when the microphone does not open, and when it is unplugged later
   */
  async startListening(
    onStarted: () => void,
    onLevel: (level: number) => void,
    onError: (error: unknown) => void,
  ): Promise<void> {
    let heard: Float32Array[] = []
    const { signal } = this.#ending
    try {
      const microphone = await openMicrophone(
        block => {
          this.#kept?.push(block)
          heard.push(block)
          if (heard.length * block.length < levelSize) return
          const [level] = computeChunkedRMS(joinBlocks(heard))
          heard = []
          onLevel(level!)
        },
        { context: sharedAudioContext(), signal },
      )
      if (signal.aborted) return
      this.#sampleRate = microphone.sampleRate
      for (const track of microphone.stream.getTracks()) track.addEventListener('ended', onError, { signal })
      onStarted()
    } catch (error) {
      if (!signal.aborted) onError(error)
    }
  }

  startRecording(): void {
    this.#kept = []
  }

  /** What it has kept until now. */
  get recording(): Recording {
    const samples = joinBlocks(this.#kept ?? [])
    const levels = computeChunkedRMS(samples)
    return { samples, sampleRate: this.#sampleRate, levels, ...heardPart(levels) }
  }

  stop(): Recording {
    const { recording } = this
    this.#kept = undefined
    return recording
  }

  /** Lets go of the microphone, also while the student is still being asked for it. */
  dispose(): void {
    this.#ending.abort()
  }
}
