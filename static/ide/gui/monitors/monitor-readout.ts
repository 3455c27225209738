import { toText } from '#ide/vm/engine/values'
import type { MonitorRecord } from '#ide/vm/monitors'
import { type BlockText, type Category, reporterLabels } from './reporter-labels'

export interface MonitorReadout {
  label: string
  category: Category
}

/** What a monitor is called, and the kind of block that it belongs to. */
export function monitorReadout(
  { opcode, params, spriteName }: Pick<MonitorRecord, 'opcode' | 'params' | 'spriteName'>,
  text: BlockText,
): MonitorReadout {
  const reporter = Object.hasOwn(reporterLabels, opcode) ? reporterLabels[opcode] : undefined
  const label = reporter?.label(params, text) ?? opcode
  return {
    label: spriteName ? `${spriteName}: ${label}` : label,
    category: reporter?.category ?? 'extension',
  }
}

/** One value, or one item of a list. */
export function valueText(value: unknown): string {
  return typeof value === 'number' ? String(Number(value.toFixed(6))) : toText(value)
}
