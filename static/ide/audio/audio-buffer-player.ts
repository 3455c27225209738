import { type Playing, play } from './playing'
import { sharedAudioContext } from './shared-audio-context'

/** Plays stretches of one channel of samples, and tells where it is. */
export class AudioBufferPlayer {
  readonly audioContext = sharedAudioContext()
  /** Nothing on a page that has no sound. */
  readonly buffer: AudioBuffer | undefined
  #playing: Playing | undefined

  constructor(samples: Float32Array<ArrayBuffer>, sampleRate: number) {
    if (!this.audioContext) {
      const page = globalThis as { customAlert?(message: string): void }
      page.customAlert?.('SharedAudioContext exception,请刷新重试')
      return
    }
    this.buffer = this.audioContext.createBuffer(1, samples.length, sampleRate)
    this.buffer.copyToChannel(samples, 0)
  }

  /**
   * Begins and ends at fractions of the whole.
   * @param onUpdate gets the fraction that is heard, once a frame
   * @param onEnded called when the stretch is over, but not after `stop`
   */
  play(
    trimStart: number,
    trimEnd: number,
    onUpdate: (position: number) => void,
    onEnded: () => void = () => {},
  ): void {
    const { audioContext, buffer } = this
    if (!audioContext || !buffer) return
    this.stop()
    const { duration } = buffer
    const source = new AudioBufferSourceNode(audioContext, { buffer })
    const playing = play(
      source,
      audioContext.destination,
      duration * trimStart,
      duration * (trimEnd - trimStart),
    )
    this.#playing = playing
    void playing.ended.then(() => {
      if (this.#playing !== playing) return
      this.#playing = undefined
      onEnded()
    })
    const startTime = performance.now()
    const report = () => {
      const position = trimStart + (performance.now() - startTime) / 1000 / duration
      if (this.#playing !== playing || position >= trimEnd) return
      onUpdate(position)
      requestAnimationFrame(report)
    }
    report()
  }

  stop(): void {
    const playing = this.#playing
    this.#playing = undefined
    playing?.stop()
  }
}
