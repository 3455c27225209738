/*
 * Supplies the lists behind block dropdowns as functions over the VM; without a target in the
 * editor, costumes and sounds come out empty.
 */
import type { ProjectMenus } from '#ide/blocks/project-menus'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** What the menus of blocks list, read anew each time one opens. */
export function blockMenus(vm: VirtualMachine): ProjectMenus {
  const names = (items: readonly { name: string }[] | undefined) => items?.map(({ name }) => name) ?? []
  return {
    isStage: () => vm.editingTarget?.isStage ?? false,
    sounds: () => names(vm.editingTarget?.sprite.sounds),
    costumes: () => names(vm.editingTarget?.getCostumes()),
    backdrops: () => names(vm.runtime.getTargetForStage()?.getCostumes()),
    // Clones, the stage and the edited sprite drop out: editing Cat among Cat, Dog and a clone of
    // Dog leaves Dog.
    sprites: () =>
      vm.runtime.targets
        .filter(target => target.isOriginal && !target.isStage && target !== vm.editingTarget)
        .map(target => target.getName()),
  }
}
