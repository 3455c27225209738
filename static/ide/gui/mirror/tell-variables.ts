import type { Edit } from '#ide/blocks/edits'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { reportOn } from '#ide/vm/report-on'
import { usesIn } from '#ide/vm/variable-uses'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { isCapturing } from './capture'
import { tellScripts } from './tell-scripts'

interface Uses {
  target: DrawableTarget
  blocks: string[]
}

function usesOf({ runtime }: VirtualMachine, variableId: string): Uses[] {
  return runtime.targets
    .filter(({ isOriginal }) => isOriginal)
    .map(target => ({ target, blocks: usesIn(target.blocks, variableId).map(({ id }) => id) }))
    .filter(({ blocks }) => blocks.length)
}

/** The variables that a block names since this edit, by their ids. */
function namesIn(edit: Edit): string[] {
  if (edit.type === 'create') return [...edit.xml.querySelectorAll('field[id]')].map(({ id }) => id)
  if (edit.type !== 'change') return []
  const { element, newValue } = edit
  return [String(element === 'var_switch' ? (newValue as { id: unknown }).id : newValue)]
}

/** A readout may have been ticked before any block named its variable: who mirrors this page has forgotten the tick. */
function tellReadouts(vm: VirtualMachine, variables: readonly string[]) {
  const readouts = vm.runtime.getMonitorState()
  for (const id of new Set(variables))
    if (readouts.get(id)?.visible) vm.reportChange('updateFlyoutCheckbox', { blockId: id, value: true })
}

/**
 * Makes an edit, and tells what it does to variables: who mirrors this page knows them only by the blocks that name
 * them. Those of the shown sprite are told as they change.
 */
export function tellVariables(vm: VirtualMachine, edit: Edit, shown: DrawableTarget, make: () => void): void {
  if (!isCapturing() || !('varId' in edit)) {
    make()
    if (isCapturing()) tellReadouts(vm, namesIn(edit))
    return
  }
  const { type, varId } = edit
  const isElsewhere = ({ target }: Uses) => target !== shown
  const scriptsOf = ({ target, blocks }: Uses) => [
    ...new Set(blocks.map(id => target.blocks.getTopLevelScript(id)!)),
  ]
  if (type === 'var_delete') {
    const lost = usesOf(vm, varId).filter(isElsewhere)
    const isMonitored = vm.runtime.getMonitorState().get(varId)?.visible
    make()
    if (isMonitored) vm.reportChange('updateFlyoutCheckbox', { blockId: varId, value: false })
    for (const { target, blocks } of lost)
      reportOn(vm, target, () => {
        for (const id of blocks) vm.reportChange('delBlock', { id, healStack: true, animate: false })
      })
    return
  }
  make()
  const uses = usesOf(vm, varId)
  if (type === 'var_rename') {
    // One block brings the new name for all.
    const known = uses.find(({ target }) => target === shown) ?? uses[0]
    if (known) tellScripts(vm, known.target, scriptsOf(known).slice(0, 1))
  } else {
    // An undone deletion brings blocks back.
    for (const use of uses.filter(isElsewhere)) tellScripts(vm, use.target, scriptsOf(use))
    tellReadouts(vm, [varId])
  }
}
