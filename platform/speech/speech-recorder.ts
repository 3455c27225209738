import type { SpeechRecogniser } from './recogniser'

/** What a recording has come to. */
export const speechStatus = { idle: 0, recording: 1, recognising: 2, recognised: 3, failed: 4 } as const
export type SpeechStatus = (typeof speechStatus)[keyof typeof speechStatus]

/** Recordings of up to 15 seconds, one after the other. */
export class SpeechRecorder {
  static readonly MAX_TIME = 15
  /** Whole seconds of the present recording. */
  recordTime = 0
  #timer: ReturnType<typeof setInterval> | undefined
  #isDisposed = false

  constructor(
    readonly recogniser: SpeechRecogniser,
    readonly onUpdate: (status: SpeechStatus, seconds?: number, text?: string) => void,
  ) {}

  startRecording(): void {
    this.recordTime = 0
    this.onUpdate(speechStatus.recording, 0)
    clearInterval(this.#timer)
    this.#timer = setInterval(() => {
      this.onUpdate(speechStatus.recording, ++this.recordTime)
      if (this.recordTime === SpeechRecorder.MAX_TIME) this.stopRecording()
    }, 1000)
    this.recogniser.listen().then(
      text => this.#finish(speechStatus.recognised, text),
      error => {
        console.warn('Speech was not recognised:', error)
        this.#finish(speechStatus.failed)
      },
    )
  }

  stopRecording(): void {
    this.#endRecording()
    this.recogniser.stop()
  }

  /** The recogniser may also come to an end by itself. */
  #finish(status: SpeechStatus, text?: string): void {
    if (this.#isDisposed) return
    this.#endRecording()
    this.onUpdate(status, this.recordTime, text)
  }

  #endRecording(): void {
    if (this.#timer === undefined) return
    clearInterval(this.#timer)
    this.#timer = undefined
    this.onUpdate(speechStatus.recognising)
  }

  /** Nothing more is recorded, recognised or reported. */
  dispose(): void {
    this.#isDisposed = true
    clearInterval(this.#timer)
    this.recogniser.dispose()
  }
}
