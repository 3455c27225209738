import { updateBlockDrag } from '../store/block-drag'
import { type Monitors, updateMonitors } from '../store/monitors'
import { setControlState } from '../store/stage-control'
import { type TargetRecord, updateTargets } from '../store/targets'
import type { IdeSession } from './session'

interface TargetsUpdate {
  targetList: TargetRecord[]
  editingTarget: string | null
}

/** Keeps the shared state up to date with what the VM reports. */
export function followVm({ vm, store, endpoints }: IdeSession): () => void {
  vm.setWebsocketHost(endpoints.webSocket)
  const ends = [
    vm.on('targetsUpdate', update => {
      const { targetList, editingTarget } = update as TargetsUpdate
      store.dispatch(updateTargets(targetList, editingTarget))
    }),
    vm.on('MONITORS_UPDATE', monitors => store.dispatch(updateMonitors(monitors as Monitors))),
    vm.on('BLOCK_DRAG_UPDATE', outside => store.dispatch(updateBlockDrag(Boolean(outside)))),
    vm.on('PROJECT_STOP_ALL', () => store.dispatch(setControlState(false))),
  ]
  return () => {
    for (const end of ends) end()
  }
}
