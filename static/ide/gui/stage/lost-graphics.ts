import { callAutoSaveHook } from '#ide/vm/auto-save-hook'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { logFailure } from '../log'
import { hostPage, idePage } from '../page'
import { stageRenderer } from './stage-renderer'

/**
 * The browser may take the graphics away from a page when the machine runs short of them. Only a new page gets them
 * back, so the work is saved first.
 */
export function watchContext(vm: VirtualMachine): () => void {
  const { canvas } = stageRenderer(vm)
  const lost = () => {
    logFailure('webgl_context_lost', [], 'gl.isContextLost()')
    // A save must not wait for a cover that nobody can draw.
    vm.runtime.renderer = undefined
    callAutoSaveHook(vm)
    idePage.customAlert?.('系统资源不足，请关闭其他应用之后; 再点击确定, 刷新页面。', 'WebGL异常', () =>
      hostPage._reload?.(),
    )
  }
  const restored = () => logFailure('webgl_context_restored', [], 'gl.webglcontextrestored()')
  canvas.addEventListener('webglcontextlost', lost)
  canvas.addEventListener('webglcontextrestored', restored)
  return () => {
    canvas.removeEventListener('webglcontextlost', lost)
    canvas.removeEventListener('webglcontextrestored', restored)
  }
}
