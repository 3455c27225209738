import { type Playing, play } from './playing'

let count = 0

/** A decoded sound. Its buffer can be replaced; what plays then goes on with the old one. */
export class SoundPlayer {
  readonly id = `sound-${++count}`
  #output: AudioNode | undefined
  #playing: Playing | undefined

  constructor(public buffer: AudioBuffer) {}

  source(context: BaseAudioContext): AudioBufferSourceNode {
    return new AudioBufferSourceNode(context, { buffer: this.buffer })
  }

  // For previews, which belong to no target.

  connect({ output }: { output: AudioNode }): void {
    this.#output = output
  }

  /** Settles when the sound is over. */
  play(): Promise<void> {
    this.stop()
    if (!this.#output) return Promise.resolve()
    this.#playing = play(this.source(this.#output.context), this.#output)
    return this.#playing.ended
  }

  stop(): void {
    this.#playing?.stop()
    this.#playing = undefined
  }

  stopImmediately(): void {
    this.stop()
  }

  dispose(): void {
    this.stop()
    this.#output = undefined
  }
}
