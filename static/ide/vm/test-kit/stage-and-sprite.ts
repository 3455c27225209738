/*
 * Builds projects in memory for tests, with no project file to load. Each target gets a sprite of
 * its own, whose costumes take their skins from the runtime's renderer, and then joins the
 * runtime's list of targets.
 */
import type { DrawableTarget } from '../drawable-target'
import { BACKGROUND_LAYER, SPRITE_LAYER } from '../layer-groups'
import { Sprite } from '../sprite'
import { VirtualMachine } from '../virtual-machine'
import { RecordingRenderer } from './recording-renderer'

/** A small project: a stage with three backdrops and the sprite "cat" with two costumes, which is edited. */
export function smallProject() {
  const vm = new VirtualMachine()
  const renderer = new RecordingRenderer()
  // Has to come before the targets: addTarget asks this renderer for skins, and without one each
  // skinId would be undefined.
  vm.runtime.attachRenderer(renderer)
  const stage = addTarget(vm, 'Stage', ['day', 'night', 'space'], true)
  const cat = addTarget(vm, 'cat', ['sit', 'run'])
  // The machine and its runtime each keep the edited target, so both are told.
  vm.editingTarget = cat
  vm.runtime.setEditingTarget(cat)
  return { vm, runtime: vm.runtime, renderer, stage, cat }
}

export function addTarget(
  vm: VirtualMachine,
  name: string,
  costumes: string[],
  isStage = false,
): DrawableTarget {
  const sprite = new Sprite(undefined, vm.runtime)
  sprite.name = name
  const { renderer } = vm.runtime
  sprite.costumes = costumes.map(costume => ({
    name: costume,
    skinId: renderer?.createSVGSkin('<svg xmlns="http://www.w3.org/2000/svg"/>'),
    bitmapResolution: 1,
    rotationCenterX: 50,
    rotationCenterY: 50,
  }))
  const target = sprite.createClone(isStage ? BACKGROUND_LAYER : SPRITE_LAYER, name.toLowerCase())
  target.isStage = isStage
  vm.runtime.targets.push(target)
  target.updateAllDrawableProperties()
  return target
}
