import type * as Blockly from 'blockly/core'
import type { BlockRow } from '#common/blocks/row'
import type { ExtensionStatus } from '../constants'

/** What the palette of a workspace asks of the library that made it. */
export interface PaletteSettings {
  scale: number
  rowOf(opcode: string): BlockRow | undefined
  isMonitored?(id: string): boolean
  /** What a monitor has in its menus, by field. */
  monitoredChoices?(id: string): Record<string, string>
  extensionStatus(extension: string): ExtensionStatus
  /** The blocks of a category that the library fills itself. */
  contentsOf(custom: string, workspace: Blockly.WorkspaceSvg): Element[]
}
