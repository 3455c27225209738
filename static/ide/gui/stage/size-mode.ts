import { callAutoSaveHook } from '#ide/vm/auto-save-hook'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { getStageDimensions, type StageSizeMode, setCurStageSize } from '../store/stage-dimensions'
import { setStageSize } from '../store/stage-size'
import type { IdeStore } from '../store/store'
import { highlightTarget } from '../store/targets'
import { sizeRenderer, stageRenderer } from './stage-renderer'

const modesByWidth: Record<number, StageSizeMode> = {
  960: 'landscape_4_3',
  1280: 'landscape_16_9',
  700: 'portrait',
}

/** The mode of a stored project's stage; none when its size is not one of ours. */
export function modeOfSize([width]: readonly [number, number]): StageSizeMode | undefined {
  return modesByWidth[width]
}

/** Another stage size; the program stops. */
export function switchStageSize(vm: VirtualMachine, store: IdeStore, mode: StageSizeMode): void {
  if (mode === store.getState().scratchGui.stageSize.stageSize) return
  store.dispatch(setStageSize(mode))
  store.dispatch(highlightTarget(null))
  vm.stopAll()
}

/** Makes program, pictures and imports follow the mode that the screens share. */
export function applyStageSize(vm: VirtualMachine, mode: StageSizeMode): void {
  const { widthDefault, heightDefault } = getStageDimensions(mode)
  setCurStageSize(widthDefault, heightDefault)
  vm.runtime.setStageSize([widthDefault, heightDefault])
  vm.setStageMode(mode)
  if (vm.renderer) sizeRenderer(stageRenderer(vm), widthDefault, heightDefault)
  callAutoSaveHook(vm)
}
