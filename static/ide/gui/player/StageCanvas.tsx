import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { followPointer } from '../stage/follow-pointer'
import { sizeRenderer, stageRenderer } from '../stage/stage-renderer'
import styles from './PlayerPage.module.css'

/** The stage, as high as the page has room for, in the proportions of the open project. */
export function StageCanvas({ vm, children }: { vm: VirtualMachine; children?: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  // The renderer must be there before the first project opens.
  useLayoutEffect(() => {
    const renderer = stageRenderer(vm)
    box.current!.prepend(renderer.canvas)
    vm.setStageChangeLisenner(([width, height]) => {
      vm.runtime.setStageSize([width, height])
      sizeRenderer(renderer, width, height)
    })
    return followPointer(vm, {
      situation() {
        const areScriptsRunning = vm.runtime.isRunningScripts()
        return { isEditing: !areScriptsRunning, isToggleOn: vm.runtime.runningState, areScriptsRunning }
      },
    })
  }, [vm])
  return (
    <div ref={box} className={styles.stage}>
      {children}
    </div>
  )
}
