import { BlockContainer } from './block-container'
import { type CostumeRecord, loadCostume } from './costume'
import { DrawableTarget } from './drawable-target'
import type { Runtime } from './runtime'
import { loadSound, type SoundBank, type SoundRecord } from './sound'
import { type LayerGroup, SPRITE_LAYER } from './stage-layers'

/** What all targets of one sprite share: its name, pictures, sounds and scripts. */
export class Sprite {
  name = ''
  costumes: CostumeRecord[] = []
  sounds: SoundRecord[] = []
  /** All targets, the sprite's first one first. */
  clones: DrawableTarget[] = []
  soundBank: SoundBank | null

  constructor(
    readonly blocks: BlockContainer = new BlockContainer(),
    readonly runtime: Runtime,
  ) {
    this.soundBank = runtime.audioEngine?.createBank() ?? null
  }

  addCostumeAt(costume: CostumeRecord, index: number): void {
    this.costumes.splice(index, 0, costume)
  }

  deleteCostumeAt(index: number): CostumeRecord | undefined {
    return this.costumes.splice(index, 1)[0]
  }

  /** Makes a target of this sprite: the sprite itself the first time, clones afterwards. */
  createClone(layer: LayerGroup = SPRITE_LAYER, id?: string): DrawableTarget {
    const target = new DrawableTarget(this, this.runtime, id)
    target.isOriginal = this.clones.length === 0
    this.clones.push(target)
    if (target.isOriginal) target.initDrawable(layer)
    return target
  }

  removeClone(target: DrawableTarget): void {
    this.clones = this.clones.filter(clone => clone !== target)
  }

  /** A sprite of its own with copies of everything. Pictures get skins of their own, since they are edited apart. */
  async duplicate(): Promise<Sprite> {
    const copy = new Sprite(this.blocks.duplicate(), this.runtime)
    copy.name = this.name
    copy.costumes = await Promise.all(
      this.costumes.map(async costume => {
        const record = { ...costume }
        if (!this.runtime.storage || !record.md5) return record
        return (await loadCostume(record.md5, record, this.runtime)) ?? record
      }),
    )
    copy.sounds = await Promise.all(
      this.sounds.map(async sound => {
        const record = { ...sound }
        if (!this.runtime.storage || !record.md5) return record
        return (await loadSound(record, this.runtime, copy)) ?? record
      }),
    )
    return copy
  }

  dispose(): void {
    this.soundBank?.dispose()
    this.soundBank = null
  }
}
