import type { MonitorMode } from '#ide/vm/monitors'

export const monitorModes: readonly MonitorMode[] = ['default', 'large', 'slider', 'list']

/** How a reporter's value can be shown. Only a variable of the project can be set by a slider. */
export function modesOf(opcode: string): readonly MonitorMode[] {
  if (opcode === 'data_listcontents' || opcode === 'data_listcontents_cloud') return ['list']
  return monitorModes.slice(0, opcode === 'data_variable' ? 3 : 2)
}

export function nextMode(opcode: string, mode: MonitorMode): MonitorMode {
  const modes = modesOf(opcode)
  return modes[(modes.indexOf(mode) + 1) % modes.length]!
}
