import * as Blockly from 'blockly/core'
import { deleteScript } from '../hat'
import type { ProcedureBlock } from './words-and-arguments'

const inUse = '删除自定义积木前, 请先删除该积木的使用'

/** The block that a definition's hat defines. */
export function prototypeOf(hat: Blockly.Block): ProcedureBlock | null {
  return hat.getInputTargetBlock('custom_block') as ProcedureBlock | null
}

/** The uses of a custom block outside its own definition. */
export function callsOf(hat: Blockly.Block): ProcedureBlock[] {
  const code = prototypeOf(hat)?.getProcCode()
  return (hat.workspace.getBlocksByType('procedures_call') as ProcedureBlock[]).filter(
    call => call.getProcCode() === code && call.getRootBlock() !== hat,
  )
}

/** Whether these blocks define a custom block that other scripts use: then they must stay. */
export function usedDefinition(block: Blockly.Block): boolean {
  return block.type === 'procedures_definition' && callsOf(block).length > 0
}

export function refuseDeletion() {
  Blockly.dialog.alert(inUse)
}

/** Takes a definition away with all that it does, unless other scripts use it. */
export function deleteDefinition(hat: Blockly.BlockSvg) {
  if (usedDefinition(hat)) return refuseDeletion()
  deleteScript(hat)
}
