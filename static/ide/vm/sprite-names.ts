import type { DrawableTarget } from './drawable-target'
import { freeName } from './free-name'
import type { VirtualMachine } from './virtual-machine'

const reservedNames = new Set(['_mouse_', '_stage_', '_edge_', '_myself_', '_random_'])

/** The target with that id, which must be a sprite itself: neither the stage nor a clone. */
export function spriteById({ runtime }: VirtualMachine, targetId: string, action: string): DrawableTarget {
  const target = runtime.getTargetById(targetId)
  if (!target) throw new Error('No target with the provided id.')
  if (!target.isSprite()) throw new Error(`Cannot ${action} non-sprite targets.`)
  if (!target.sprite) throw new Error('No sprite associated with this target.')
  return target
}

export function spriteNames({ runtime }: VirtualMachine, except?: DrawableTarget): string[] {
  return runtime.targets
    .filter(target => target.isSprite() && target !== except)
    .map(target => target.getName())
}

/** Gives the sprite the wanted name or a free one like it, and lets the blocks that meant the sprite follow. */
export function nameSprite(vm: VirtualMachine, targetId: string, name: string): void {
  vm.reportChange('renameSprite', { spriteId: targetId, spriteName: name })
  const target = spriteById(vm, targetId, 'rename')
  if (!name || reservedNames.has(name)) return
  const { runtime } = vm
  const oldName = target.getName()
  const others = spriteNames(vm, target)
  const newName = freeName(name, others)
  if (newName === oldName) return
  target.sprite.name = newName
  // A newcomer's name may belong to a sprite that was here before: its blocks still mean that one.
  const followers = others.includes(oldName) ? [target] : runtime.targets
  for (const { blocks } of followers) blocks.updateAssetName(oldName, newName, 'sprite')
  for (const { id, targetId: owner } of runtime.getMonitorState().values()) {
    if (owner === targetId) runtime.requestUpdateMonitor({ id, spriteName: newName })
  }
}
