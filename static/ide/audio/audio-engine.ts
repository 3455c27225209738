import type { AudioEngine as Engine, Note, SoundingTarget } from '#ide/vm/sound'
import { decodeSound } from './decode-sound'
import type { LoudnessMeter } from './loudness'
import type { Notes } from './notes'
import { SoundBank } from './sound-bank'
import { SoundPlayer } from './sound-player'
import { TargetOutput } from './target-output'

/** Makes programs heard, and hears how loud it is around them. */
export class AudioEngine implements Engine {
  #output: GainNode | undefined
  #isSilent = false
  #notes: Promise<Notes> | undefined
  readonly #outputs = new WeakMap<SoundingTarget, TargetOutput>()

  constructor(
    readonly openContext: () => AudioContext | undefined,
    readonly loudness: LoudnessMeter,
  ) {}

  /** Everything that is heard goes through here. Made for the first sound: a page's first context takes its time. */
  get output(): GainNode {
    if (!this.#output) {
      const context = this.openContext()
      if (!context) throw new Error('This page has no sound')
      this.#output = context.createGain()
      this.#output.gain.value = this.#isSilent ? 0 : 1
      this.#output.connect(context.destination)
    }
    return this.#output
  }

  async decodeSoundPlayer({ data }: { data: Uint8Array }): Promise<SoundPlayer> {
    return new SoundPlayer(await decodeSound(data, this.output.context))
  }

  /** The instruments come with the first note. */
  async noteBuffer(note: Note): Promise<AudioBuffer> {
    this.#notes ??= import('./notes').then(({ Notes }) => new Notes(this.output.context.sampleRate))
    return (await this.#notes).bufferOf(note)
  }

  createBank(): SoundBank {
    return new SoundBank(this)
  }

  /** Gives any source the volume and the effects of a target. */
  outputOf(target: SoundingTarget): TargetOutput {
    let output = this.#outputs.get(target)
    if (!output) {
      output = new TargetOutput(target, this.output)
      this.#outputs.set(target, output)
    }
    return output
  }

  adjust(target: SoundingTarget): void {
    this.#outputs.get(target)?.adjust()
  }

  silence(on: boolean): void {
    this.#isSilent = on
    if (this.#output) this.#output.gain.value = on ? 0 : 1
  }

  getLoudness(): number {
    return this.loudness.getLoudness()
  }
}
