import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { followPointer } from '../stage/follow-pointer'
import { modeOfSize } from '../stage/size-mode'
import { sizeRenderer, stageRenderer } from '../stage/stage-renderer'
import styles from './PlayerPage.module.css'

/** The stage, as high as the page has room for, in the proportions of the open project. */
export function StageCanvas({ vm, children }: { vm: VirtualMachine; children?: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  // The renderer must be there before the first project opens.
  useLayoutEffect(() => {
    const renderer = stageRenderer(vm)
    box.current!.prepend(renderer.canvas)
    vm.setStageChangeLisenner(size => {
      vm.runtime.setStageSize(size)
      // The camera covers the stage of its mode.
      vm.setStageMode(modeOfSize(size) ?? 'landscape_4_3')
      sizeRenderer(renderer, ...size)
    })
    return followPointer(vm, {
      // What is only played can be moved where the program lets it go.
      situation: () => ({
        isEditing: false,
        isToggleOn: vm.runtime.runningState,
        areScriptsRunning: vm.runtime.isRunningScripts(),
      }),
    })
  }, [vm])
  return (
    <div ref={box} className={styles.stage}>
      {children}
    </div>
  )
}
