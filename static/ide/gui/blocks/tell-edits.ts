import { type Edit, listenForEdits } from '#ide/blocks/edits'
import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import { DocumentShown } from '#ide/blocks/show-scripts'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { tellVariables } from '../mirror/tell-variables'
import { endAll } from '../session/end-all'

const gestures: Edit['type'][] = ['click', 'dragOutside', 'endDrag']

/**
 * Tells the VM what is edited. That comes a moment later, when another sprite may be shown: the edit still belongs to
 * the one before. If it is the same sprite, its scripts were drawn without that edit, and are drawn again.
 */
export function tellEdits(vm: VirtualMachine, workspace: BlocksWorkspaceSvg): () => void {
  let edited = vm.editingTarget
  /** Documents that are shown already, but come after edits that are still to be told. */
  let coming = 0
  let isOld = false
  const follow = (event: object) => {
    if (!(event instanceof DocumentShown)) return
    coming--
    edited = vm.editingTarget
    if (coming || !isOld) return
    isOld = false
    vm.refreshWorkspace()
  }
  workspace.addChangeListener(follow)
  return endAll([
    () => workspace.removeChangeListener(follow),
    vm.on('workspaceUpdate', () => {
      coming++
    }),
    listenForEdits(workspace, edit => {
      if (coming && edited === vm.editingTarget && !gestures.includes(edit.type)) isOld = true
      if (edited) tellVariables(vm, edit, edited, () => vm.blockListener(edit, edited))
    }),
  ])
}
