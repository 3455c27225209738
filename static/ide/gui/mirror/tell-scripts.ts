/*
 * Writes scripts of a sprite as XML text and reports them as `updateBlock` changes, one for each
 * id, on behalf of that sprite.
 */
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { reportOn } from '#ide/vm/report-on'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** Tells scripts that have come to a sprite without being made in the blocks area. */
export function tellScripts(vm: VirtualMachine, target: DrawableTarget, ids: readonly string[]): void {
  reportOn(vm, target, () => {
    for (const id of ids) vm.reportChange('updateBlock', scriptOf(target, id))
  })
}

function scriptOf({ blocks, comments, variables, isStage }: DrawableTarget, id: string): string {
  const script = new DOMParser().parseFromString(blocks.blockToXML(id, comments), 'text/xml').documentElement
  // Marks the fields that name one of the sprite's own variables. On the stage there is nothing to
  // mark, so its fields are skipped.
  for (const field of isStage ? [] : script.querySelectorAll('field[id]'))
    if (Object.hasOwn(variables, field.id)) field.setAttribute('islocal', 'true')
  return new XMLSerializer().serializeToString(script)
}
