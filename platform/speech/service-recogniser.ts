import { toBase64 } from '#common/base64'
import { joinBlocks, type Microphone, openMicrophone } from '#common/microphone'
import { encodeWav } from '#common/wav'
import type { SpeechRecogniser } from './recogniser'

const sampleRate = 16_000

/** What the service is asked: a WAV file of one channel in base64. */
export interface SpeechRequest {
  method: 'iat'
  audio: string
  x_params: { engine_type: string; aue: string }
}

export interface ServiceRecogniserOptions {
  context: AudioContext | undefined
  send(request: SpeechRequest): Promise<{ data?: unknown } | null>
  resample(recording: AudioBuffer, sampleRate: number): Promise<AudioBuffer>
  /** Shows the student a message. */
  tell(message: string): void
}

/** Records the microphone, which it opens at once, and lets the service recognise the recording. */
export class ServiceRecogniser implements SpeechRecogniser {
  readonly #ending = new AbortController()
  /** Settles when the microphone is there or does not come. */
  #opening: Promise<void> | undefined
  #microphone: Microphone | undefined
  /** What was heard of the present recording. */
  #blocks: Float32Array[] | undefined
  #finish = () => {}

  constructor(readonly options: ServiceRecogniserOptions) {
    void this.#open()
  }

  #open(): Promise<void> {
    this.#opening ??= this.#request().finally(() => {
      this.#opening = undefined
    })
    return this.#opening
  }

  async #request(): Promise<void> {
    const { context } = this.options
    try {
      this.#microphone = await openMicrophone(block => this.#blocks?.push(block), {
        context,
        signal: this.#ending.signal,
      })
    } catch (error) {
      if (!this.#ending.signal.aborted) console.warn('The microphone did not open:', error)
    }
  }

  /** The microphone, if it is there; otherwise the student is told, and asked for it again. */
  #present(): Microphone | undefined {
    if (this.#microphone?.stream.active) return this.#microphone
    this.options.tell('语音积木需使用麦克风，请检查麦克风是否正常')
    void this.#open()
    return
  }

  async listen(): Promise<string> {
    const blocks: Float32Array[] = []
    this.#blocks = blocks
    // One that is still opening hears the rest of what is said.
    if (this.#opening)
      void this.#opening.then(() => {
        if (this.#blocks === blocks && !this.#ending.signal.aborted) this.#present()
      })
    else this.#present()
    await new Promise<void>(finish => {
      this.#finish = finish
    })
    this.#blocks = undefined
    const microphone = this.#present()
    if (!microphone) throw new Error('There is no microphone')
    return this.#recognise(await this.#convert(joinBlocks(blocks), microphone.sampleRate))
  }

  /** A recording that was stopped at once is sent too, but there is nothing to convert. */
  async #convert(samples: Float32Array<ArrayBuffer>, recordedRate: number): Promise<Float32Array> {
    if (samples.length === 0) return samples
    const recording = new AudioBuffer({ length: samples.length, sampleRate: recordedRate })
    recording.copyToChannel(samples, 0)
    const converted = await this.options.resample(recording, sampleRate)
    return converted.getChannelData(0)
  }

  async #recognise(samples: Float32Array): Promise<string> {
    const reply = await this.options.send({
      method: 'iat',
      audio: toBase64(encodeWav(samples, sampleRate)),
      x_params: { engine_type: 'sms16k', aue: 'raw' },
    })
    return textOf(reply)
  }

  stop(): void {
    this.#finish()
  }

  dispose(): void {
    this.#ending.abort()
  }
}

/** The recognised text. The full stop at its end was not said. */
function textOf(reply: { data?: unknown } | null): string {
  const text = reply?.data ?? ''
  if (!reply || typeof text !== 'string') throw new Error('The service answered no text')
  return text.replace(/。$/, '')
}
