/*
 * Turns a parsed project or sprite of the older form into a document of the present one, and wraps
 * its archive so that assets are found by their new names. A `Converter` serves one document: it
 * gives names their ids, lets scripts look them up, and collects monitors and undeclared names on
 * the way. In a project the order matters: first the stage, whose names are shared, then the
 * sprites, then the monitors, which need the names of all targets, and last the undeclared names.
 * All draw on one id generator, so another order of calls gives other ids.
 */
import { numberedIds } from '../../unique-id'
import type {
  ProjectDocument,
  StoredCostume,
  StoredMonitor,
  StoredSound,
  StoredTarget,
  StoredValue,
} from '../document'
import { idsOf } from '../ids'
import type { Archive } from '../open-file'
import { convertListMonitor, convertMonitor, type OldList, type OldMonitor } from './monitors'
import { allBlocks, convertScripts, type IdOfName, type OldScript } from './scripts'

/** Spelled so in files of the older form, as are the next ones. */
interface OldCostume {
  costumeName: string
  /** Number of the picture in the archive; -1 when it lies in the asset folder. */
  baseLayerID?: number
  /**
   * A file name with its extension; `#file` cuts it at the last dot.
   */
  baseLayerMD5: string
  bitmapResolution?: number
  rotationCenterX?: number
  rotationCenterY?: number
}

interface OldSound {
  soundName: string
  soundID?: number
  md5: string
  sampleCount?: number
  rate?: number
  format?: string
}

/** The last but one is the number of its block among all blocks of the target, or -1. */
type OldComment = [
  x: number,
  y: number,
  width: number,
  height: number,
  isOpen: boolean,
  block: number,
  text: string,
]

/**
 * `objName` is what tells a sprite from the monitors and lists among a project's children.
 */
export interface OldTarget {
  objName: string
  costumes: OldCostume[]
  currentCostumeIndex?: number
  sounds?: OldSound[]
  scripts?: OldScript[]
  variables?: { name: string; value: StoredValue }[]
  lists?: (OldList & { contents?: StoredValue[] })[]
  scriptComments?: OldComment[]
  scratchX?: number
  scratchY?: number
  scale?: number
  direction?: number
  rotationStyle?: string
  isDraggable?: boolean
  visible?: boolean
}

export interface OldProject extends OldTarget {
  /** Sprites, and besides them what the stage shows of variables and lists. */
  children?: (OldTarget | OldMonitor | OldList)[]
  tempoBPM?: number
  videoAlpha?: number
  info?: { projectName?: string }
}

/**
 * A missing style counts as `normal`; one that isn't listed here gives undefined.
 */
const rotationStyles: Record<string, string> = {
  normal: 'all around',
  leftRight: 'left-right',
  none: "don't rotate",
}

/** Messages were the same in any letter case. */
function keyOf(kind: string, name: string): string {
  // The kind in front keeps a list and a message of the same name apart. Messages "Go" and "go"
  // both give "broadcast_msg go".
  return `${kind} ${kind === 'broadcast_msg' ? name.toLowerCase() : name}`
}

/** Turns documents of the older form into the present one. Directions are the same in both. */
class Converter {
  /** File names in the archive by the names that they have now. */
  readonly files = new Map<string, string>()
  /** Names with their ids: of the stage, and of the sprite at hand. */
  #global = new Map<string, string>()
  #own = new Map<string, string>()
  /** Those of all targets, by their names. */
  readonly #named = new Map<string, Map<string, string>>()
  readonly #monitors: StoredMonitor[] = []
  /** Messages, and variables that scripts use though nobody declares them. */
  readonly #undeclared: { kind: string; name: string; id: string }[] = []

  constructor(readonly newId: () => string) {}

  /**
   * The sprite's own names hide those of the stage. An unknown name is entered among the stage's,
   * so a later use in another sprite finds the same id, and it is noted for `project` to declare.
   */
  readonly #idOf: IdOfName = (kind, name) => {
    const key = keyOf(kind, name)
    const known = this.#own.get(key) ?? this.#global.get(key)
    if (known) return known
    const id = this.newId()
    this.#global.set(key, id)
    this.#undeclared.push({ kind, name, id })
    return id
  }

  target(old: OldTarget, isStage: boolean): StoredTarget {
    const ids = new Map<string, string>()
    const declare = (kind: string, name: string) => {
      const id = this.newId()
      ids.set(keyOf(kind, name), id)
      return id
    }
    const variables: StoredTarget['variables'] = {}
    for (const { name, value } of old.variables ?? []) variables[declare('', name)] = [name, value]
    const lists: StoredTarget['lists'] = {}
    const { objName, costumes, sounds = [], scripts = [], currentCostumeIndex = 0 } = old
    for (const list of old.lists ?? []) {
      const id = declare('list', list.listName)
      lists[id] = [list.listName, list.contents ?? []]
      this.#monitors.push(convertListMonitor(list, id, isStage ? null : objName))
    }
    // The names must be in place before the scripts are converted; otherwise `#idOf` would take
    // declared variables for unknown ones and give them second ids.
    if (isStage) this.#global = ids
    else this.#own = ids
    this.#named.set(objName, ids)
    // `convertScripts` fills this with the old block arrays themselves as keys, and `#comments`
    // reads it, so the comments have to be converted afterwards.
    const newIds = new Map<unknown, string>()
    const blocks = convertScripts(scripts, this.#idOf, this.newId, newIds)
    const converted: StoredTarget = {
      isStage,
      name: isStage ? 'Stage' : objName,
      variables,
      lists,
      blocks,
      comments: this.#comments(old, newIds),
      costumes: costumes.map(costume => this.#costume(costume)),
      sounds: sounds.map(sound => this.#sound(sound)),
      currentCostume: currentCostumeIndex,
    }
    if (isStage) return converted
    const { scratchX: x = 0, scratchY: y = 0, scale = 1, direction = 0, visible = true } = old
    const rotationStyle = rotationStyles[old.rotationStyle ?? 'normal']
    return { ...converted, x, y, size: scale * 100, direction, visible, rotationStyle }
  }

  project(old: OldProject): ProjectDocument {
    const stage = this.target(old, true)
    if (old.tempoBPM !== undefined) stage.tempo = old.tempoBPM
    // Opacity turns into transparency: 0.25 gives 75.
    if (old.videoAlpha !== undefined) stage.videoTransparency = 100 - old.videoAlpha * 100
    const sprites = (old.children ?? []).filter((child): child is OldTarget => 'objName' in child)
    const targets = [stage, ...sprites.map(sprite => this.target(sprite, false))]
    // Monitors wait until the targets are done, because one may name a sprite that stands after it
    // among the children.
    for (const child of old.children ?? []) if ('cmd' in child) this.#monitor(child)
    // This follows the monitors, which can meet unknown names too. `stage` is also the first of
    // `targets`, so what is added here reaches the result. A message keeps the spelling in which
    // it was first met.
    stage.broadcasts = {}
    for (const { kind, name, id } of this.#undeclared) {
      if (kind === 'broadcast_msg') stage.broadcasts[id] = name
      else if (kind === 'list') stage.lists![id] = [name, []]
      else stage.variables![id] = [name, 0]
    }
    return {
      name: old.info?.projectName,
      targets: targets.map((target, layerOrder) => ({ ...target, layerOrder })),
      recordMonitors: this.#monitors,
    }
  }

  /**
   * Makes the monitor's target the one at hand, so that its names are found first. For the stage
   * the set of own ids is empty, which marks its variables as shared by all.
   */
  #monitor(old: OldMonitor): void {
    this.#own = this.#named.get(old.target) ?? new Map()
    const own = this.#own === this.#global ? [] : this.#own.values()
    const monitor = convertMonitor(old, this.#idOf, new Set(own))
    if (monitor) this.#monitors.push(monitor)
  }

  #comments({ scriptComments = [], scripts = [] }: OldTarget, newIds: Map<unknown, string>) {
    const blocks = allBlocks(scripts)
    const comments: NonNullable<StoredTarget['comments']> = {}
    for (const [x, y, width, height, isOpen, block, text] of scriptComments) {
      // Number -1, or the number of a block that was left out, finds no id and leaves the comment
      // loose.
      const blockId = newIds.get(blocks[block]) ?? null
      comments[this.newId()] = { blockId, x, y, width, height, minimized: !isOpen, text }
    }
    return comments
  }

  #file(name: string, number = -1): { assetId: string; dataFormat: string; md5ext: string } {
    const dot = name.lastIndexOf('.')
    const [assetId, dataFormat] = [name.slice(0, dot), name.slice(dot + 1)]
    // With number 2, "cat.svg" is noted as "2.svg"; with no number, nothing is noted.
    if (number >= 0) this.files.set(name, `${number}.${dataFormat}`)
    return { assetId, dataFormat, md5ext: name }
  }

  #costume(old: OldCostume): StoredCostume {
    const { costumeName: name, bitmapResolution = 1, rotationCenterX, rotationCenterY } = old
    return {
      ...this.#file(old.baseLayerMD5, old.baseLayerID),
      name,
      bitmapResolution,
      rotationCenterX,
      rotationCenterY,
    }
  }

  #sound({ soundName: name, md5, soundID, sampleCount, rate, format }: OldSound): StoredSound {
    return { ...this.#file(md5, soundID), name, sampleCount, rate, format }
  }
}

interface Converted<Document> {
  document: Document
  archive?: Archive
}

function renamed(archive: Archive | undefined, { files }: Converter): Archive | undefined {
  // An asset that has no number lies in the asset folder, not in the archive.
  return archive && { file: name => (files.has(name) ? archive.file(files.get(name)!) : undefined) }
}

export function convertOldProject(old: OldProject, archive?: Archive): Converted<ProjectDocument> {
  const converter = new Converter(idsOf(old))
  return { document: converter.project(old), archive: renamed(archive, converter) }
}

/** @param id of the new sprite */
export function convertOldSprite(old: OldTarget, id: string, archive?: Archive): Converted<StoredTarget> {
  // Ids start from the new sprite's id and not from a checksum of its content, which would be the
  // same whenever the same sprite is added again.
  const converter = new Converter(numberedIds(id))
  return { document: converter.target(old, false), archive: renamed(archive, converter) }
}
