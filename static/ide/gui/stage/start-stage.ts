import { nextTurn } from '#common/next-turn'
import { hasRelay } from '#common/relay'
import type { RenderWebGL } from '#ide/render/renderer'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { hostPage } from '../page'
import { endAll } from '../session/end-all'
import { setRuntimeState } from '../store/runtime-state'
import type { IdeStore } from '../store/store'
import { CameraProvider } from './camera'
import { StageGrid } from './grid'
import { watchContext } from './lost-graphics'
import { applyStageSize, modeOfSize, switchStageSize } from './size-mode'
import { stageRenderer } from './stage-renderer'
import { stageState } from './stage-state'
import { webGlSupported } from './web-gl'

/**
 * Keeps what the VM says about the stage, and makes the stage follow the choices that the screens share, whether a
 * screen shows it or not. Hands back the end of it.
 */
export function startStage(vm: VirtualMachine, store: IdeStore): () => void {
  vm.setVideoProvider(new CameraProvider())
  // The windows of the application share a thread.
  if (hasRelay()) vm.runtime.isInFront = () => hostPage.document.hasFocus()
  const renderer = webGlSupported() ? stageRenderer(vm) : undefined
  vm.setStageChangeLisenner(size => {
    const mode = modeOfSize(size)
    if (mode) switchStageSize(vm, store, mode)
  })
  return endAll([
    vm.on('PROJECT_RUN_START', () => store.dispatch(setRuntimeState(true))),
    vm.on('PROJECT_RUN_STOP', () => store.dispatch(setRuntimeState(false))),
    vm.on('stageSizeLockUpdate', () => stageState.set({ isSizeLocked: vm.runtime.isStageSizeLock })),
    vm.runtime.on('QUESTION', question =>
      stageState.set({ question, questions: stageState.get().questions + 1 }),
    ),
    vm.runtime.on('SPEECH', isListening =>
      stageState.set({ isListening, speeches: stageState.get().speeches + 1 }),
    ),
    vm.runtime.on('UPDATE_RANKING_LIST', ranking => stageState.set({ ranking })),
    vm.runtime.on('HIDE_RANKING_LIST', () => stageState.set({ ranking: null })),
    followChoices(vm, store, renderer && new StageGrid(renderer)),
    renderer && watchContext(vm),
    renderer && holdFirstFrame(vm, renderer),
  ])
}

/** The stage's first frame takes long. It comes in two steps, after the frame that shows the first project's blocks. */
function holdFirstFrame(vm: VirtualMachine, renderer: RenderWebGL): () => void {
  const { style } = renderer.canvas
  renderer.isHeld = true
  // It would be black.
  style.visibility = 'hidden'
  async function draw() {
    await nextTurn()
    renderer.fitCanvas()
    await nextTurn()
    renderer.isHeld = false
    renderer.draw()
    style.visibility = ''
  }
  const end = vm.on('PROJECT_LOAD_Finished', () => {
    end()
    setTimeout(() => requestAnimationFrame(draw))
  })
  return end
}

/** Brings the chosen size and grid to the stage. */
function followChoices(vm: VirtualMachine, store: IdeStore, grid?: StageGrid): () => void {
  const chosen = () => {
    const { stageSize, stageGrid } = store.getState().scratchGui
    return { mode: stageSize.stageSize, gridType: stageGrid.gridType }
  }
  let shown = chosen()
  return endAll([
    store.subscribe(() => {
      const { mode, gridType } = chosen()
      const isOtherMode = mode !== shown.mode
      if (!isOtherMode && gridType === shown.gridType) return
      shown = { mode, gridType }
      if (isOtherMode) applyStageSize(vm, mode)
      grid?.show(gridType)
      vm.refreshVM()
    }),
    // The old project took all pictures along.
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => wholeProject && grid?.show(shown.gridType)),
  ])
}
