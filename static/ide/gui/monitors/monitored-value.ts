import type { MonitorRecord } from '#ide/vm/monitors'
import type { VariableValue } from '#ide/vm/variable'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

type Monitored = Pick<MonitorRecord, 'id' | 'targetId'>

/** Variables that belong to no sprite are the stage's. */
const ownerOf = (vm: VirtualMachine, { targetId }: Monitored) =>
  targetId ?? vm.runtime.getTargetForStage()?.id ?? ''

export function getMonitored(vm: VirtualMachine, monitored: Monitored): VariableValue | null {
  return vm.getVariableValue(ownerOf(vm, monitored), monitored.id)
}

/** Shows the new value at once, also while nothing runs. */
export function setMonitored(vm: VirtualMachine, monitored: Monitored, value: VariableValue): void {
  if (vm.setVariableValue(ownerOf(vm, monitored), monitored.id, value)) vm.runtime.refreshMonitors()
}
