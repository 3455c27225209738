/**
 * Turns a media stream into a root-mean-square loudness for each block of samples and reports it
 * as speaking or silence. The constructor joins source, processor and destination in the shared
 * context; blocks then arrive by event until `stop` unhooks them. Without `onLevel` nothing is
 * measured and `volume` stays 0.
 */
export interface SoundLevel {
  /** 0 to 1, with two decimals. */
  volume: number
  status: 'speaking' | 'silence'
  event: AudioProcessingEvent
}

const bufferSize = 256
const speaking = 0.1

let context: AudioContext | undefined

/** Measures how loud a stream is. All meters of the page share one audio context. */
export class SoundMeter {
  /** The last level, unrounded. */
  volume = 0
  readonly #source: MediaStreamAudioSourceNode
  readonly #processor: ScriptProcessorNode

  constructor({ stream, onLevel }: { stream: MediaStream; onLevel?(level: SoundLevel): void }) {
    context ??= new AudioContext()
    this.#source = context.createMediaStreamSource(stream)
    this.#processor = context.createScriptProcessor(bufferSize, 1, 1)
    this.#processor.onaudioprocess = event => {
      if (!onLevel) return
      this.volume = loudness(event.inputBuffer.getChannelData(0))
      // The verdict uses the rounded figure: 0.096 becomes 0.1 and counts as speaking, 0.094
      // becomes 0.09 and is silence.
      const volume = Math.round(this.volume * 100) / 100
      onLevel({ volume, status: volume >= speaking ? 'speaking' : 'silence', event })
    }
    this.#source.connect(this.#processor)
    this.#processor.connect(context.destination)
  }

  stop(): void {
    this.#processor.onaudioprocess = null
    this.#source.disconnect()
    this.#processor.disconnect()
  }
}

export function loudness(samples: Float32Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
}
