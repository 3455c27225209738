import { updateBlockDrag } from '../store/block-drag'
import { setRestore } from '../store/restore-deletion'
import { setControlState } from '../store/stage-control'
import { updateTargets } from '../store/targets'
import { endAll } from './end-all'
import { followMonitors } from './follow-monitors'
import type { IdeSession } from './session'

/** Keeps the shared state up to date with what the VM reports. */
export function followVm({ vm, store, endpoints }: IdeSession): () => void {
  vm.setWebsocketHost(endpoints.webSocket)
  return endAll([
    vm.on('targetsUpdate', ({ targetList, editingTarget }) =>
      store.dispatch(updateTargets(targetList, editingTarget)),
    ),
    followMonitors(vm, store),
    vm.on('BLOCK_DRAG_UPDATE', areOutside => store.dispatch(updateBlockDrag(areOutside))),
    // What was deleted belongs to the project that it was deleted from.
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => {
      if (wholeProject) store.dispatch(setRestore({ restoreFun: null, deletedItem: '' }))
    }),
    vm.on('PROJECT_STOP_ALL', () => store.dispatch(setControlState(false))),
  ])
}
