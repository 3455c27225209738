import { RenderWebGL } from '#ide/render/renderer'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { oldBitmapAdapter, oldSvgAdapter } from '../assets/old-pictures'
import { stageCanvas } from './web-gl'

const renderers = new WeakMap<VirtualMachine, RenderWebGL>()

/**
 * The renderer of the VM's stage, made when it is first asked for, with what turns pictures of older projects into
 * such as it draws. It and its canvas live as long as the VM.
 */
export function stageRenderer(vm: VirtualMachine): RenderWebGL {
  const present = renderers.get(vm)
  if (present) return present
  const renderer = new RenderWebGL(stageCanvas(), -480, 480, -360, 360)
  renderers.set(vm, renderer)
  vm.attachRenderer(renderer)
  vm.attachV2SVGAdapter(oldSvgAdapter)
  vm.attachV2BitmapAdapter(oldBitmapAdapter)
  return renderer
}

/** Gives the picture this many stage units, and a pixel of the screen for each. */
export function sizeRenderer(renderer: RenderWebGL, width: number, height: number): void {
  renderer.setStageSize(-width / 2, width / 2, -height / 2, height / 2)
  renderer.resize(width, height)
}
