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
    public blocks: BlockContainer = new BlockContainer(),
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

  /**
   * A sprite of its own with copies of everything that this one has in the end: while pictures load, the student goes
   * on. They get skins of their own, since they are edited apart.
   */
  async duplicate(): Promise<Sprite> {
    const copy = new Sprite(undefined, this.runtime)
    const hasStore = Boolean(this.runtime.storage)
    const costumes = new Map<CostumeRecord, CostumeRecord>()
    const sounds = new Map<SoundRecord, SoundRecord>()
    const copyCostume = async (costume: CostumeRecord) => {
      const record = { ...costume }
      const loaded = hasStore && record.md5 && (await loadCostume(record.md5, record, this.runtime))
      costumes.set(costume, loaded || record)
    }
    const copySound = async (sound: SoundRecord) => {
      const record = { ...sound }
      const loaded = hasStore && record.md5 && (await loadSound(record, this.runtime, copy))
      sounds.set(sound, loaded || record)
    }
    const missing = () => [
      ...this.costumes.filter(costume => !costumes.has(costume)).map(costume => () => copyCostume(costume)),
      ...this.sounds.filter(sound => !sounds.has(sound)).map(sound => () => copySound(sound)),
    ]
    for (let left = missing(); left.length; left = missing()) await Promise.all(left.map(load => load()))
    copy.name = this.name
    copy.blocks = this.blocks.duplicate()
    copy.costumes = this.costumes.map(costume => costumes.get(costume)!)
    copy.sounds = this.sounds.map(sound => sounds.get(sound)!)
    return copy
  }

  dispose(): void {
    this.soundBank?.dispose()
    this.soundBank = null
  }
}
