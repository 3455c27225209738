import type { Opcode } from '#common/blocks/table'
import type { DrawableTarget } from './drawable-target'
import { isSameName } from './hat-fields'

export type MarkAction = 'CLEAR' | 'SHOW_SENDERS' | 'SHOW_RECEIVERS'

const opcodes: Record<string, Opcode> = {
  SHOW_SENDERS: 'event_broadcast_menu',
  SHOW_RECEIVERS: 'event_whenbroadcastreceived',
}

/** Marks the targets that send or receive a message. False for an action that does not exist. */
export function markTargets(targets: DrawableTarget[], action: string, name?: string): boolean {
  if (action !== 'CLEAR' && !Object.hasOwn(opcodes, action)) return false
  for (const target of targets) {
    target.marked =
      action !== 'CLEAR' &&
      Object.values(target.blocks._blocks).some(
        ({ opcode, fields }) =>
          opcode === opcodes[action] && isSameName(fields.BROADCAST_OPTION?.value, name),
      )
  }
  return true
}
