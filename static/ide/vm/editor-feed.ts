import type { DrawableTarget } from './drawable-target'
import { Variable } from './variable'
import { dropUnusedMessages } from './variable-uses'
import type { VirtualMachine } from './virtual-machine'

/**
 * Tells the screens about all sprites. While a program runs they hear of it only when forced.
 * @param changed all others keep the records that they had, so that the screens need not look at them
 */
export function emitTargetsUpdate(vm: VirtualMachine, force = false, changed?: ReadonlySet<unknown>): void {
  const { profile, runningState, targets } = vm.runtime
  if (!profile.runsPrograms || (runningState && !force)) return
  vm.refreshVM()
  const infoOf = (target: DrawableTarget) => {
    const known = changed && !changed.has(target) ? vm.targetInfos.get(target) : undefined
    const info = known ?? target.toJSON()
    vm.targetInfos.set(target, info)
    return info
  }
  vm.emit('targetsUpdate', {
    targetList: targets.filter(target => target.isOriginal).map(infoOf),
    editingTarget: vm.editingTarget?.id ?? null,
  })
}

/** Gives the blocks workspace everything that it shows of the edited target. */
export function emitWorkspaceUpdate(vm: VirtualMachine): void {
  const { editingTarget, runtime } = vm
  if (!editingTarget) return
  dropUnusedMessages(runtime)
  const global = Object.values(runtime.getTargetForStage()?.variables ?? {})
  const local = editingTarget.isStage ? [] : Object.values(editingTarget.variables)
  const cloud = Object.values(runtime.getCloudVarManager()?.getVariables() ?? {})
  const isPrivate = ({ cloudType }: Variable) => cloudType?.startsWith('pri_') === true
  const declarations = [
    { variables: global, isLocal: false },
    { variables: local, isLocal: true },
    { variables: cloud.filter(variable => !isPrivate(variable)), isLocal: false },
    { variables: cloud.filter(isPrivate), isLocal: true },
  ].map(({ variables, isLocal }) => variables.map(variable => Variable.toXML(variable, isLocal)).join())
  const comments = Object.values(editingTarget.comments)
    .filter(comment => comment.blockId === null)
    .map(comment => comment.toXML())
  vm.emit('workspaceUpdate', {
    xml: `<xml xmlns="http://www.w3.org/1999/xhtml">
<lock>${editingTarget.isLock === true}</lock>
<variables>${declarations.join('')}</variables>
${comments.join()}
${editingTarget.blocks.toXML(editingTarget.comments)}
</xml>`,
  })
}

/** Makes a target the edited one and tells the screens, also when it already was. */
export function setEditingTarget(vm: VirtualMachine, targetId: string): void {
  const { runtime } = vm
  vm.emit('UPDATE_SPRITE_INFO', { spriteId: targetId })
  const target = runtime.getTargetById(targetId)
  if (!target) return
  const isNew = target !== vm.editingTarget
  if (runtime.profile.highlightsSprites && !runtime.runningState && (target.visible || isNew)) {
    vm.emit('UPDATE_EDITING_SPRITE', target.visible ? target.id : null)
  }
  if (!isNew) return
  vm.editingTarget = target
  emitTargetsUpdate(vm, true)
  emitWorkspaceUpdate(vm)
  runtime.setEditingTarget(target)
}
