import type { DrawableTarget } from './drawable-target'
import type { VirtualMachine } from './virtual-machine'

/** A mirrored IDE repeats most changes on the sprite that is edited there: for another one it goes there and back. */
export function reportOn(vm: VirtualMachine, target: DrawableTarget, report: () => void): void {
  const edited = vm.editingTarget
  const goTo = ({ id }: DrawableTarget) => vm.reportChange('updateSpriteInfo', { spriteId: id })
  if (edited !== target) goTo(target)
  report()
  if (edited && edited !== target) goTo(edited)
}
