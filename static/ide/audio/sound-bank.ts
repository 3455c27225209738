/*
 * Holds the sounds by id, and a set of what sounds at the moment, marked with target, sound and
 * script. Sounds and notes both go through `#play`, which keeps their record in the set until they
 * are over. The stopping methods pick records from that set.
 */
import type { SoundBank as Bank, Note, SoundPlayer as Player, SoundingTarget } from '#ide/vm/sound'
import type { AudioEngine } from './audio-engine'
import type { Playing } from './playing'
import type { SoundPlayer } from './sound-player'

interface Sounding {
  target: SoundingTarget
  soundId: string
  script: string | undefined
  playing: Playing
}

/** The sounds of a sprite. A deleted one stays as long as the sprite, since it may be brought back. */
export class SoundBank implements Bank {
  readonly #players = new Map<string, SoundPlayer>()
  readonly #soundings = new Set<Sounding>()
  /**
   * Grows with each `stopAllSounds`. `playNote` remembers the number before it waits for its
   * buffer, and a different one afterwards makes it give up: until then the note has no record
   * that could be stopped.
   */
  #stops = 0

  constructor(readonly engine: AudioEngine) {}

  addSoundPlayer(player: Player): void {
    this.#players.set(player.id, player as SoundPlayer)
  }

  getSoundPlayer(soundId: string): SoundPlayer | undefined {
    return this.#players.get(soundId)
  }

  async playSound(target: SoundingTarget, soundId: string, script?: string): Promise<void> {
    const player = this.#players.get(soundId)
    if (!player) return
    // Has to come before `#play` adds the new record, which would otherwise match and be stopped
    // as well.
    this.stop(target, soundId)
    await this.#play(player.source(this.engine.output.context), { target, soundId, script })
  }

  async playNote(target: SoundingTarget, note: Note, script?: string): Promise<void> {
    const stops = this.#stops
    const buffer = await this.engine.noteBuffer(note).catch(error => console.warn('No note:', error))
    // A stop meanwhile was meant for it too.
    if (!buffer || stops !== this.#stops) return
    const source = new AudioBufferSourceNode(this.engine.output.context, { buffer })
    await this.#play(source, { target, soundId: '', script })
  }

  async #play(source: AudioBufferSourceNode, of: Omit<Sounding, 'playing'>): Promise<void> {
    const sounding = { ...of, playing: this.engine.outputOf(of.target).play(source) }
    this.#soundings.add(sounding)
    // Stopping leaves the set alone; the record goes only when `ended` settles.
    await sounding.playing.ended
    this.#soundings.delete(sounding)
  }

  stop(target: SoundingTarget, soundId: string): void {
    this.#stopWhere(sounding => sounding.target === target && sounding.soundId === soundId)
  }

  stopAllSounds(target?: SoundingTarget, script?: string): void {
    this.#stops++
    // A condition left out matches everything: a target alone ends all of its sounds, and no
    // argument at all ends every sound of the bank.
    this.#stopWhere(
      sounding =>
        (!target || sounding.target === target) && (script === undefined || sounding.script === script),
    )
  }

  #stopWhere(isMeant: (sounding: Sounding) => boolean): void {
    for (const sounding of this.#soundings) if (isMeant(sounding)) sounding.playing.stop()
  }

  dispose(): void {
    // This also raises `#stops`, so a note still waiting for its buffer does not begin afterwards.
    this.stopAllSounds()
    this.#players.clear()
  }
}
