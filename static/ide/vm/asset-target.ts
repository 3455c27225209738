/*
 * Edits the costume and sound lists of a sprite and keeps the names in its blocks in step. The
 * lists belong to the sprite object, so targets built on the same sprite share them, while
 * `currentCostume` is a target's own place in the costume list. New and changed names go through
 * `freeName`, and a rename then tells the blocks the name that came out, which may differ from the
 * one asked for.
 */
import type { EventMap } from '#common/emitter'
import type { CostumeRecord } from './costume'
import { freeName } from './free-name'
import { moveItem, otherNames } from './item-lists'
import type { Runtime } from './runtime'
import type { SoundRecord } from './sound'
import type { Sprite } from './sprite'
import { Target } from './target'

/** A target with the pictures and sounds of its sprite. */
export abstract class AssetTarget<Events extends EventMap = EventMap> extends Target<Events> {
  /** False for clones. */
  isOriginal = true
  currentCostume = 0

  constructor(
    readonly sprite: Sprite,
    runtime: Runtime,
    id?: string,
  ) {
    super(runtime, sprite.blocks, id)
  }

  /** Shows a costume by its place, going round at both ends. */
  abstract setCostume(index: number): void

  addCostume(costume: CostumeRecord, index = this.sprite.costumes.length): void {
    // The place -1 belongs to no costume, so the name is compared with those of the whole list.
    // The record passed in is itself changed.
    costume.name = freeName(costume.name, otherNames(this.sprite.costumes, -1))
    this.sprite.addCostumeAt(costume, index)
  }

  renameCostume(index: number, name: string): void {
    const costume = this.sprite.costumes[index]
    if (!costume) return
    const oldName = costume.name
    costume.name = freeName(name, otherNames(this.sprite.costumes, index))
    // Every sprite may name a backdrop, only the sprite itself its costumes.
    if (this.isStage) {
      for (const { blocks } of this.runtime.targets) blocks.updateAssetName(oldName, costume.name, 'backdrop')
    } else this.blocks.updateAssetName(oldName, costume.name, 'costume')
  }

  /**
   * Refuses to take the only costume left, and answers undefined when nothing was deleted.
   */
  deleteCostume(index: number): CostumeRecord | undefined {
    const { costumes } = this.sprite
    if (costumes.length < 2 || !costumes[index]) return undefined
    const current = this.currentCostume
    const deleted = this.sprite.deleteCostumeAt(index)
    // The length is read after the deletion, so it equals the place that the last costume had.
    const wasLast = index === current && index === costumes.length
    // With three costumes and place 2 shown, deleting 0 or 2 leads to place 1. Deleting 1 while it
    // is shown stays at 1, where the next costume has moved up.
    this.setCostume(index < current || wasLast ? current - 1 : current)
    return deleted
  }

  reorderCostume(from: number, to: number): boolean {
    // Remembered as an object, because its place may be another one after the move.
    const current = this.getCurrentCostume()
    if (!moveItem(this.sprite.costumes, from, to)) return false
    if (current) this.currentCostume = this.sprite.costumes.indexOf(current)
    this.runtime.requestTargetsUpdate(this)
    return true
  }

  addSound(sound: SoundRecord, index = this.sprite.sounds.length): void {
    sound.name = freeName(sound.name, otherNames(this.sprite.sounds, -1))
    // Blocks that were there before the first sound had nothing to name.
    if (!this.sprite.sounds.length) this.blocks.updateAssetName('', sound.name, 'sound')
    // Goes in only now, since the check above must see the list without it.
    this.sprite.sounds.splice(index, 0, sound)
  }

  renameSound(index: number, name: string): void {
    const sound = this.sprite.sounds[index]
    if (!sound) return
    const oldName = sound.name
    sound.name = freeName(name, otherNames(this.sprite.sounds, index))
    this.blocks.updateAssetName(oldName, sound.name, 'sound')
  }

  /**
   * Unlike with costumes, the last one may go too.
   */
  deleteSound(index: number): SoundRecord | undefined {
    if (!this.sprite.sounds[index]) return undefined
    const [deleted] = this.sprite.sounds.splice(index, 1)
    this.runtime.requestTargetsUpdate(this)
    return deleted
  }

  reorderSound(from: number, to: number): boolean {
    if (!moveItem(this.sprite.sounds, from, to)) return false
    this.runtime.requestTargetsUpdate(this)
    return true
  }

  getCostumeIndexByName(name: string): number {
    return this.sprite.costumes.findIndex(costume => costume.name === name)
  }

  getCurrentCostume(): CostumeRecord | undefined {
    return this.sprite.costumes[this.currentCostume]
  }

  getCostumes(): CostumeRecord[] {
    return this.sprite.costumes
  }

  getSounds(): SoundRecord[] {
    return this.sprite.sounds
  }

  getName(): string {
    return this.sprite.name
  }

  isSprite(): boolean {
    return !this.isStage && this.isOriginal
  }
}
