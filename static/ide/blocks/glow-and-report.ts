/*
 * Marks what is running by switching classes on the SVG of blocks, and shows a reporter's value in
 * Blockly's drop-down. The exported functions take a workspace and an id and look the block up
 * anew, so no state is held between calls, and an id without a block changes nothing. The styles
 * for the classes are registered once, on loading.
 */
import * as Blockly from 'blockly/core'

/** The block in the scripts or in the palette. */
function blockOf(workspace: Blockly.WorkspaceSvg, id: string): Blockly.BlockSvg | null {
  return workspace.getBlockById(id) ?? workspace.getFlyout()?.getWorkspace().getBlockById(id) ?? null
}

/** A running script glows. */
export function glowStack(workspace: Blockly.WorkspaceSvg, id: string, isOn: boolean) {
  blockOf(workspace, id)?.getSvgRoot().classList.toggle('blockStackGlow', isOn)
}

export function glowBlock(workspace: Blockly.WorkspaceSvg, id: string, isOn: boolean) {
  // Blocks inside or below this one are nested in its SVG group, so without `:scope >` the search
  // could reach their outlines too.
  const path = blockOf(workspace, id)?.getSvgRoot().querySelector(':scope > .blocklyPath')
  path?.classList.toggle('blockGlow', isOn)
}

/** Shows the value of a clicked reporter beside it, until the next click. */
export function reportValue(workspace: Blockly.WorkspaceSvg, id: string, value: string) {
  const block = blockOf(workspace, id)
  const [field] = block?.getDescendants(false).flatMap(part => [...part.getFields()]) ?? []
  if (!block || !field) return
  Blockly.DropDownDiv.hideWithoutAnimation()
  const text = document.createElement('div')
  text.className = 'blockValue'
  text.textContent = value
  Blockly.DropDownDiv.getContentDiv().replaceChildren(text)
  Blockly.DropDownDiv.setColour('#fff', '#c6c9d8')
  Blockly.DropDownDiv.showPositionedByBlock(field, block, undefined, undefined, false)
}

// Blockly writes registered styles into the page when it injects a workspace, so this has to run
// before that.
Blockly.Css.register(`
.blockStackGlow {
  filter: drop-shadow(0 0 2px #fff200) drop-shadow(0 0 5px #fff200);
}
.blockGlow {
  stroke: #fff200 !important;
  stroke-width: 3px !important;
}
.blockValue {
  box-sizing: border-box;
  min-width: 40px;
  max-width: 300px;
  max-height: 180px;
  padding: 4px 10px;
  overflow: auto;
  color: #3a3f5c;
  font: 500 15px/1.4 "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
  text-align: center;
  overflow-wrap: anywhere;
  white-space: pre-wrap;
  user-select: text;
}
`)
