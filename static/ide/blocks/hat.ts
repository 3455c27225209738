import * as Blockly from 'blockly/core'

/** Whether a script can only begin with this block. */
export const isHat = ({ outputConnection, previousConnection }: Blockly.Block) =>
  !outputConnection && !previousConnection

/** Deletes a script in one step. */
export function deleteScript(top: Blockly.BlockSvg, isBelowKept = false) {
  Blockly.Events.setGroup(true)
  top.workspace.hideChaff()
  if (isBelowKept) top.getNextBlock()?.unplug()
  top.dispose(false, true)
  Blockly.Events.setGroup(false)
}

/** The library deletes every other block alone, but a hat with its script. */
export function makeHat(block: Blockly.BlockSvg) {
  block.hat = 'cap'
  block.checkAndDelete = () => deleteScript(block, true)
}
