import { BlockContainer } from './block-container'
import { type CostumeRecord, loadCostume } from './costume'
import { DrawableTarget } from './drawable-target'
import { type LayerGroup, SPRITE_LAYER } from './layer-groups'
import type { Runtime } from './runtime'
import { loadSound, type SoundBank, type SoundRecord } from './sound'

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
    const { storage } = this.runtime
    const copies = new Map<object, object>()
    const copyNew = <Item extends { md5?: string }>(
      items: Item[],
      load: (fileName: string, record: Item) => Promise<Item | undefined>,
    ) =>
      items
        .filter(item => !copies.has(item))
        .map(async item => {
          const record = { ...item }
          copies.set(item, (storage && record.md5 && (await load(record.md5, record))) || record)
        })
    const copyAll = () => [
      ...copyNew(this.costumes, (name, costume) => loadCostume(name, costume, this.runtime)),
      ...copyNew(this.sounds, (_, sound) => loadSound(sound, this.runtime, copy)),
    ]
    for (let loading = copyAll(); loading.length; loading = copyAll()) await Promise.all(loading)
    copy.name = this.name
    copy.blocks = this.blocks.duplicate()
    copy.costumes = this.costumes.map(costume => copies.get(costume) as CostumeRecord)
    copy.sounds = this.sounds.map(sound => copies.get(sound) as SoundRecord)
    return copy
  }

  dispose(): void {
    this.soundBank?.dispose()
    this.soundBank = null
  }
}
