/** The project document as it stands in a file. Everything optional may be missing in files of other makers. */

export type StoredValue = string | number | boolean

/** [code, value], or [code, name, id] for messages, variables and lists, with x and y when loose in the workspace. */
export type CompactBlock = [code: number, value: StoredValue, id?: string | null, x?: number, y?: number]

/**
 * A text is the id of a block in the same target, a list is a compact block held right here, and
 * null is an empty place.
 */
export type StoredInputElement = string | null | CompactBlock

/** [1, shadow], [2, block] or [3, block, covered shadow]. */
export type StoredInput = [kind: number, block: StoredInputElement, shadow?: StoredInputElement]

/**
 * The id is left out for fields that have none, so the list may have a single entry.
 */
export type StoredField = [value: StoredValue, id?: string | null]

export interface StoredBlock {
  opcode: string
  next?: string | null
  parent?: string | null
  inputs?: Record<string, StoredInput>
  fields?: Record<string, StoredField>
  /**
   * Only true itself counts when blocks are decoded; anything else is read as false.
   */
  topLevel?: boolean
  shadow?: boolean
  /**
   * Written as whole numbers, and only for blocks at the top level.
   */
  x?: number
  y?: number
  isLock?: boolean
  mutation?: Record<string, unknown>
  comment?: string
}

/**
 * The check of a document asks only that text is there and is a text.
 */
export interface StoredComment {
  blockId?: string | null
  x: number
  y: number
  width: number
  height: number
  minimized: boolean
  text: string
}

/**
 * The asset id and the name are checked in every costume; the resolution and the rotation centre
 * are not.
 */
export interface StoredCostume {
  assetId: string
  name: string
  bitmapResolution?: number
  md5ext?: string
  dataFormat?: string
  assetType?: { runtimeFormat?: string }
  rotationCenterX?: number
  rotationCenterY?: number
}

export interface StoredSound {
  assetId: string
  name: string
  dataFormat?: string
  format?: string
  rate?: number
  sampleCount?: number
  md5ext?: string
}

export interface StoredTarget {
  id?: string
  isStage?: boolean
  name?: string
  /**
   * The check looks at the name and the value, not at the cloud mark.
   */
  variables?: Record<string, [name: string, value: StoredValue, isCloud?: boolean]>
  lists?: Record<string, [name: string, items: StoredValue[]]>
  broadcasts?: Record<string, string>
  /**
   * Compact blocks stand here only when no input holds them.
   */
  blocks: Record<string, StoredBlock | CompactBlock>
  comments?: Record<string, StoredComment>
  /**
   * JSON turns a number that is not finite into null, and the check lets that pass here as for the
   * layer, place, size and direction.
   */
  currentCostume?: number
  costumes: StoredCostume[]
  sounds?: StoredSound[]
  isLock?: boolean
  volume?: number
  layerOrder?: number
  tempo?: number
  videoTransparency?: number
  videoState?: string
  visible?: boolean
  x?: number
  y?: number
  size?: number
  direction?: number
  draggable?: boolean
  rotationStyle?: string
}

/**
 * Only the id, the opcode and the depth of the params are checked.
 */
export interface StoredMonitor {
  id: string
  mode: string
  opcode: string
  params: Record<string, StoredValue>
  spriteName?: string | null
  value: StoredValue | StoredValue[]
  width?: number
  height?: number
  x?: number | null
  y?: number | null
  visible: boolean
  min?: number
  max?: number
}

/**
 * The types below are derived from this list, so a kind added here must also be given in every
 * full CloudDeclarations.
 */
export const cloudKinds = ['pri_variable', 'pub_variable', 'pri_list', 'pub_list'] as const
export type CloudKind = (typeof cloudKinds)[number]

/** Names only: the values live on the cloud-data server. */
export type CloudDeclarations = Record<CloudKind, Record<string, [name: string, value: 0 | never[]]>>

/**
 * Only the targets are required, and exactly one of them must be a stage with a name.
 */
export interface ProjectDocument {
  name?: string
  stageSize?: [width: number, height: number]
  ideVersion?: string
  isStageSizeLock?: boolean
  isHideLockBlocks?: boolean
  selectedTarget?: string
  targets: StoredTarget[]
  cloudVariable?: Partial<CloudDeclarations>
  recordMonitors?: StoredMonitor[]
  extensions?: string[]
  workspaceMetrics?: Record<string, { scrollX: number; scrollY: number; scale: number }>
  meta?: { semver: string; vm?: string; agent?: string | null }
}
