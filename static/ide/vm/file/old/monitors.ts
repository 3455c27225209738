import { blockRow } from '#common/blocks/table'
import { uniqueId } from '../../unique-id'
import type { StoredMonitor } from '../document'
import { convertScripts, type IdOfName } from './scripts'

/** What the stage shows of a value; it stands among the sprites. */
export interface OldMonitor {
  /** The sprite or stage whose value it is. */
  target: string
  cmd: string
  param?: string | null
  mode?: number
  sliderMin?: number
  sliderMax?: number
  x?: number
  y?: number
  visible?: boolean
}

/** Lists carry their place themselves. */
export interface OldList {
  listName: string
  x?: number
  y?: number
  width?: number
  height?: number
  visible?: boolean
}

const modes: Record<number, string> = { 2: 'large', 3: 'slider' }

/**
 * Nothing for a value that has no monitor any more.
 * @param ownIds of the target's variables; others belong to all
 */
export function convertMonitor(
  old: OldMonitor,
  idOf: IdOfName,
  ownIds: ReadonlySet<string>,
): StoredMonitor | undefined {
  // It names a block by its command, or a variable.
  const command = old.cmd === 'getVar:' ? 'readVariable' : old.cmd
  const [block] = Object.values(convertScripts([[0, 0, [[command, old.param]]]], idOf, uniqueId))
  if (!block || Object.keys(block.inputs ?? {}).length > 0) return undefined
  const { opcode, fields = {} } = block
  const variableId = fields.VARIABLE?.[1]
  const monitor = blockRow(opcode)?.monitor
  const known = monitor && 'id' in monitor ? monitor : { id: opcode, perSprite: false }
  const isOwn = variableId ? ownIds.has(variableId) : known.perSprite
  const { target, mode = 1, sliderMin: min = 0, sliderMax: max = 100, x, y, visible = true } = old
  return {
    id: variableId ?? known.id,
    mode: modes[mode] ?? 'default',
    opcode,
    params: Object.fromEntries(Object.entries(fields).map(([name, [value]]) => [name, value])),
    spriteName: isOwn ? target : null,
    value: '',
    ...{ x, y, visible, min, max },
  }
}

/** @param spriteName of a list that belongs to one sprite */
export function convertListMonitor(old: OldList, id: string, spriteName: string | null): StoredMonitor {
  const { listName, x, y, width, height, visible = false } = old
  return {
    id,
    mode: 'list',
    opcode: 'data_listcontents',
    params: { LIST: listName },
    spriteName,
    value: [],
    ...{ x, y, width, height, visible },
  }
}
