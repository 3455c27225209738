import type { SoundingTarget } from '#ide/vm/sound'
import { type Playing, play } from './playing'

/** Seconds until a changed volume has arrived: a jump would crack. */
const glide = 0.01

/** What a target makes heard goes through here, and gets its volume and effects: also when they change meanwhile. */
export class TargetOutput {
  readonly #gain: GainNode
  readonly #panner: StereoPannerNode
  readonly #sources = new Set<AudioBufferSourceNode>()

  constructor(
    readonly target: SoundingTarget,
    output: AudioNode,
  ) {
    this.#gain = output.context.createGain()
    // Sounds of one channel would be quieter in the middle than those of two.
    this.#gain.channelCountMode = 'explicit'
    this.#panner = output.context.createStereoPanner()
    this.#gain.connect(this.#panner).connect(output)
  }

  play(source: AudioBufferSourceNode): Playing {
    if (this.#sources.size === 0) this.#set(true)
    this.#sources.add(source)
    source.detune.value = this.#cents
    const playing = play(source, this.#gain)
    void playing.ended.then(() => this.#sources.delete(source))
    return playing
  }

  /** Takes over the target's present volume and effects. */
  adjust(): void {
    this.#set(this.#sources.size === 0)
    for (const source of this.#sources) source.detune.value = this.#cents
  }

  get #cents(): number {
    return this.target.soundEffects.pitch * 10
  }

  #set(atOnce: boolean): void {
    const { volume, soundEffects } = this.target
    const now = this.#gain.context.currentTime
    const pan = soundEffects.pan / 100
    // The panner adds what one side loses to the other, which then would be up to twice as loud.
    const gain = volume / 100 / (1 + Math.sin((Math.abs(pan) * Math.PI) / 2))
    for (const [parameter, value] of [
      [this.#gain.gain, gain],
      [this.#panner.pan, pan],
    ] as const) {
      parameter.cancelScheduledValues(now)
      if (atOnce) parameter.value = value
      else parameter.setTargetAtTime(value, now, glide / 3)
    }
  }
}
