import * as Blockly from 'blockly/core'

/**
 * The library hands the focus to a neighbour, which a second press of Delete would take too, or to a value inside the
 * deleted block, and the next key would reach nothing. Who types around the IDE's frame goes on typing there.
 */
export function keepKeysAfterDeletion(workspace: Blockly.WorkspaceSvg) {
  let chosen: Blockly.Events.Selected | undefined
  workspace.addChangeListener(event => {
    if (event instanceof Blockly.Events.Selected) chosen = event
    if (!(event instanceof Blockly.Events.BlockDelete)) return
    const { oldElementId = '', newElementId } = chosen ?? {}
    const wasHandedOn = event.ids?.includes(oldElementId) && Blockly.common.getSelected()?.id === newElementId
    const keysGetLost = document.activeElement === document.body
    if (document.hasFocus() && (keysGetLost || (newElementId && wasHandedOn)))
      Blockly.getFocusManager().focusNode(workspace)
  })
}
