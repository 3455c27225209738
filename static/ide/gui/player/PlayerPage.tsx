/*
 * Lays out the file bar, the stage and a column with the run button and the monitors. Two hooks
 * copy the VM's events into React state, so the button and the list follow the program however it
 * was started or stopped.
 */
import { useEffect, useState } from 'react'
import type { MonitorRecord } from '#ide/vm/monitors'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { Button } from '../kit/Button'
import { endAll } from '../session/end-all'
import { FileBar } from './FileBar'
import styles from './PlayerPage.module.css'
import { StageCanvas } from './StageCanvas'
import { WorkQuestion } from './WorkQuestion'

/** One work on its stage, with what it counts and the files that it comes from. */
export function PlayerPage({ vm }: { vm: VirtualMachine }) {
  const isRunning = useRunning(vm)
  const monitors = useMonitors(vm)
  return (
    <main className={styles.page}>
      <FileBar vm={vm} />
      <div className={styles.work}>
        <StageCanvas vm={vm}>
          <WorkQuestion vm={vm} />
        </StageCanvas>
        <aside className={styles.side}>
          <Button data-toggles onClick={() => (isRunning ? vm.stopAll() : vm.greenFlag())}>
            {isRunning ? '停止' : '运行'}
          </Button>
          <ul className={styles.monitors}>
            {monitors.map(monitor => (
              <li key={monitor.id}>{textOf(monitor)}</li>
            ))}
          </ul>
        </aside>
      </div>
    </main>
  )
}

/**
 * The end of a run is no proof that nothing runs, so the runtime is asked for its state then;
 * stopping everything counts as stopped at once.
 */
function useRunning(vm: VirtualMachine): boolean {
  const [isRunning, setRunning] = useState(false)
  useEffect(
    () =>
      endAll([
        vm.on('PROJECT_RUN_START', () => setRunning(true)),
        vm.on('PROJECT_RUN_STOP', () => setRunning(vm.runtime.runningState)),
        vm.on('PROJECT_STOP_ALL', () => setRunning(false)),
      ]),
    [vm],
  )
  return isRunning
}

/**
 * Starts from the monitors that the runtime already has, then takes each update whole. Hidden ones
 * stay in the state and are left out only of the result.
 */
function useMonitors(vm: VirtualMachine): MonitorRecord[] {
  const [monitors, setMonitors] = useState(vm.runtime.getMonitorState())
  useEffect(() => vm.on('MONITORS_UPDATE', setMonitors), [vm])
  return [...monitors.values()].filter(monitor => monitor.visible)
}

/**
 * The parameters name the monitor, and the opcode stands in when they give no text. With the
 * sprite 'Cat', the parameter 'score' and the value 5 this gives 'Cat: score 5'; a list of 1 and 2
 * is shown as '1, 2'.
 */
function textOf({ params, spriteName, opcode, value }: MonitorRecord): string {
  const name = Object.values(params).join(' ') || opcode
  const shown = Array.isArray(value) ? value.join(', ') : value
  return `${spriteName ? `${spriteName}: ` : ''}${name} ${shown}`
}
