import type { VirtualMachine } from './virtual-machine'

/** The listener is spelled so by hosts outside this project. */
interface Host {
  tavoIde?: { listenerList?: { autoSaveLisener?: () => void } }
}

/** Tells the host page that the student's work changed, so that it may save it. Loading a project is no edit. */
export function callAutoSaveHook(vm: VirtualMachine): void {
  if (vm.projectLoadingState) return
  ;(globalThis as Host).tavoIde?.listenerList?.autoSaveLisener?.()
}
