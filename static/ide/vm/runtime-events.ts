import type { BlockRecord } from './block-records'
import type { DrawableTarget } from './drawable-target'
import type { MonitorMap } from './monitors'

export interface ChangeRecord {
  eventType: string
  data: unknown
}

/** One place of a ranking list; the student's own comes first. Spelled so by the cloud-data server. */
export interface RankingEntry {
  rank?: number
  user_id: string | number
  user_name?: string
  user_img?: string
  user_value?: string | number
}

/** Events that the `VirtualMachine` passes on under the same names, also to pages that hold the IDE: these stay. */
export type PassedOnEvents = {
  SCRIPT_GLOW_ON: [{ id: string }]
  SCRIPT_GLOW_OFF: [{ id: string }]
  BLOCK_GLOW_ON: [{ id: string }]
  BLOCK_GLOW_OFF: [{ id: string }]
  /** A step counts the first running script, or none any more. */
  PROJECT_RUN_START: []
  PROJECT_RUN_STOP: []
  PROJECT_STOP_ALL: []
  /** A clicked reporter's value, as text. */
  VISUAL_REPORT: [{ id: string; value: string }]
  MONITORS_UPDATE: [MonitorMap]
  /** Whether dragged blocks are outside the workspace. */
  BLOCK_DRAG_UPDATE: [boolean]
  BLOCK_DRAG_END: [BlockRecord[]]
  EXTENSION_ADDED: [unknown[]]
  BLOCKSINFO_UPDATE: [unknown[]]
  PERIPHERAL_LIST_UPDATE: [unknown]
  PERIPHERAL_CONNECTED: []
  PERIPHERAL_ERROR: []
  PERIPHERAL_SCAN_TIMEOUT: []
  SHOW_TOAST: [string]
  /** The sprite that the sprite pane highlights, or none. */
  UPDATE_EDITING_SPRITE: [string | null]
  SYN_VM_CHANGE: [ChangeRecord]
}

export type RuntimeEvents = PassedOnEvents & {
  PROJECT_START: []
  /** Something that the screens show changed, about these targets or, without a set, about any. */
  TARGETS_UPDATE: [changed?: ReadonlySet<unknown>]
  targetWasCreated: [DrawableTarget, DrawableTarget | undefined]
  targetWasRemoved: [DrawableTarget]
  UPDATE_RANKING_LIST: [RankingEntry[]]
  HIDE_RANKING_LIST: []
  /** The question to ask; null closes the input. The stage answers with `ANSWER`. */
  QUESTION: [string | null]
  ANSWER: [string]
  /** Opens or closes the speech input. The stage answers with `TEXT`. */
  SPEECH: [boolean]
  TEXT: [string]
}

export const passedOnEvents = [
  'SCRIPT_GLOW_ON',
  'SCRIPT_GLOW_OFF',
  'BLOCK_GLOW_ON',
  'BLOCK_GLOW_OFF',
  'PROJECT_RUN_START',
  'PROJECT_RUN_STOP',
  'PROJECT_STOP_ALL',
  'VISUAL_REPORT',
  'MONITORS_UPDATE',
  'BLOCK_DRAG_UPDATE',
  'BLOCK_DRAG_END',
  'EXTENSION_ADDED',
  'BLOCKSINFO_UPDATE',
  'PERIPHERAL_LIST_UPDATE',
  'PERIPHERAL_CONNECTED',
  'PERIPHERAL_ERROR',
  'PERIPHERAL_SCAN_TIMEOUT',
  'SHOW_TOAST',
  'UPDATE_EDITING_SPRITE',
  'SYN_VM_CHANGE',
] as const satisfies (keyof PassedOnEvents)[]
