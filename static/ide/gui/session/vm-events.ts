import { updateBlockDrag } from '../store/block-drag'
import { updateMonitors } from '../store/monitors'
import { setControlState } from '../store/stage-control'
import { updateTargets } from '../store/targets'
import { endAll } from './end-all'
import type { IdeSession } from './session'

/** Keeps the shared state up to date with what the VM reports. */
export function followVm({ vm, store, endpoints }: IdeSession): () => void {
  vm.setWebsocketHost(endpoints.webSocket)
  return endAll([
    vm.on('targetsUpdate', ({ targetList, editingTarget }) =>
      store.dispatch(updateTargets(targetList, editingTarget)),
    ),
    vm.on('MONITORS_UPDATE', monitors => store.dispatch(updateMonitors(monitors))),
    vm.on('BLOCK_DRAG_UPDATE', areOutside => store.dispatch(updateBlockDrag(areOutside))),
    vm.on('PROJECT_STOP_ALL', () => store.dispatch(setControlState(false))),
  ])
}
