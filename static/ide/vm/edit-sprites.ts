import { callAutoSaveHook } from './auto-save-hook'
import { dropUndoEntries, resetUndoRedoStack } from './edit-sprite-info'
import { checkExtensions } from './file/needed-extensions'
import { type ProjectInput, parseSprite } from './file/open-file'
import { deserializeSprite } from './file/reader'
import { serializeTarget } from './file/writer'
import { freeName } from './free-name'
import { moveItem } from './item-lists'
import { asRefusal, installTargets } from './load-project'
import { packSprite } from './save-project'
import { nameSprite, spriteById, spriteNames } from './sprite-names'
import { emitTargetsUpdate, emitWorkspaceUpdate, setEditingTarget } from './tell-screens'
import { uniqueId } from './unique-id'
import type { VirtualMachine } from './virtual-machine'

/**
 * @param targetId the id of the new sprite when its own is missing or taken
 * @param isEdited it becomes the edited one
 */
export async function addSprite(
  vm: VirtualMachine,
  input: ProjectInput,
  targetId = uniqueId(),
  isEdited = true,
): Promise<void> {
  try {
    const { runtime } = vm
    const stage = runtime.getTargetForStage()
    const { extensions, opensOldProjects } = runtime.profile
    const parsed = await parseSprite(input, targetId, opensOldProjects)
    await vm.extensionManager.loadAll(checkExtensions(extensions, [parsed.document]))
    const target = await deserializeSprite(parsed, runtime, targetId)
    // Another project may have been opened meanwhile.
    if (runtime.getTargetForStage() !== stage) return target.dispose()
    await installTargets(vm, [target], { wholeProject: false }, isEdited ? undefined : null)
  } catch (error) {
    const refusal = asRefusal(error)
    throw refusal === error ? `Sprite Upload Error: ${error}` : refusal
  }
}

export async function duplicateSprite(
  vm: VirtualMachine,
  targetId: string,
  newTargetId?: string,
): Promise<void> {
  const target = spriteById(vm, targetId, 'duplicate')
  // What was just painted may still be on its way into the store.
  await Promise.allSettled(vm.pendingPictures)
  const copy = await target.duplicate(newTargetId)
  // Another project may have been opened meanwhile.
  if (!vm.runtime.targets.includes(target)) return copy.dispose()
  copy.sprite.name = freeName(target.getName(), spriteNames(vm))
  vm.reportChange('duplicateSprite', { targetId, newTargetId: copy.id })
  vm.runtime.targets.push(copy)
  setEditingTarget(vm, copy.id)
  // Each copy stands somewhere else: a mirrored IDE puts its own where this one is.
  vm.emit('UPDATE_SPRITE_INFO', { spriteId: copy.id, x: copy.x, y: copy.y, force: true })
  callAutoSaveHook(vm)
}

export function renameSprite(vm: VirtualMachine, targetId: string, name: string): void {
  nameSprite(vm, targetId, name)
  emitTargetsUpdate(vm)
  callAutoSaveHook(vm)
}

/** Answers the operation that brings the sprite back. */
export function deleteSprite(vm: VirtualMachine, targetId: string): () => Promise<void> {
  vm.reportChange('deleteSprite', { targetId })
  const target = spriteById(vm, targetId, 'delete')
  const { runtime } = vm
  const place = runtime.targets.indexOf(target)
  const file = packSprite(vm, targetId)
  // Whether anybody wants the sprite back is not known yet.
  file.catch(() => {})
  runtime.requestRemoveMonitorByTargetId(targetId)
  for (const block of Object.values(runtime.monitorBlocks._blocks)) {
    if (block.targetId === targetId) runtime.monitorBlocks.deleteBlock(block.id)
  }
  runtime.refreshMonitors()
  for (const member of [...target.sprite.clones].reverse()) {
    runtime.stopForTarget(member)
    runtime.disposeTarget(member)
  }
  if (vm.editingTarget === target) {
    const { targets } = runtime
    const next = targets[place]?.isOriginal ? targets[place] : targets.findLast(other => other.isOriginal)
    vm.editingTarget = null
    if (next) setEditingTarget(vm, next.id)
  }
  emitTargetsUpdate(vm)
  dropUndoEntries(vm, targetId)
  callAutoSaveHook(vm)
  return async () => {
    await addSprite(vm, await file)
    const restored = runtime.getTargetById(targetId)
    const spriteJSON = restored && JSON.stringify(serializeTarget(restored))
    if (spriteJSON) vm.reportChange('addSprite', { spriteId: targetId, spriteJSON })
    resetUndoRedoStack(vm)
  }
}

export function lockSprite(vm: VirtualMachine, targetId: string, isLock: boolean): void {
  const target = vm.runtime.getTargetById(targetId)
  if (!target) throw new Error('No target with the provided id.')
  if (!target.sprite) throw new Error('No sprite associated with this target.')
  if (target.isLock === isLock) return
  target.isLock = isLock
  target.blocks.lockAllTopLevel(isLock)
  emitTargetsUpdate(vm)
  emitWorkspaceUpdate(vm)
}

/** Moves a sprite in the list and, by as much, in the drawing order. Place 0 is the stage's, and clones have none. */
export function reorderTarget(vm: VirtualMachine, index: number, newIndex: number): boolean {
  const { targets } = vm.runtime
  const originals = targets.filter(({ isOriginal }) => isOriginal)
  const inside = (place: number) => Math.max(0, Math.min(place, originals.length - 1))
  const [target, other] = [originals[inside(index)], originals[inside(newIndex)]]
  if (!target || !other || !moveItem(targets, targets.indexOf(target), targets.indexOf(other))) return false
  target.goForwardLayers(inside(newIndex) - inside(index))
  emitTargetsUpdate(vm, true)
  callAutoSaveHook(vm)
  return true
}
