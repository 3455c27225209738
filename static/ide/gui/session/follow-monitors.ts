import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { updateMonitors } from '../store/monitors'
import type { IdeStore } from '../store/store'
import { endAll } from './end-all'

/** Keeps the screens up to date with what the VM shows, and tells them when it is that of another project. */
export function followMonitors(vm: VirtualMachine, store: Pick<IdeStore, 'dispatch'>): () => void {
  let project = 0
  return endAll([
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => {
      if (wholeProject) project++
    }),
    vm.on('MONITORS_UPDATE', monitors => store.dispatch(updateMonitors(monitors, project))),
  ])
}
