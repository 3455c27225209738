import type * as Blockly from 'blockly/core'

/** A value that is typed in belongs to the block around it: that one is dragged, copied and deleted. */
export function solidBlock(block: Blockly.BlockSvg | null): Blockly.BlockSvg | null {
  return block?.isShadow() ? solidBlock(block.getParent()) : block
}
