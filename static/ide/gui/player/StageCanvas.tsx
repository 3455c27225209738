import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { followPointer } from '../stage/follow-pointer'
import { modeOfSize } from '../stage/size-mode'
import { sizeRenderer, stageRenderer } from '../stage/stage-renderer'
import { webGlSupported } from '../stage/web-gl'
import styles from './PlayerPage.module.css'

interface StageProps {
  vm: VirtualMachine
  children?: ReactNode
}

/** The stage with what lies over it, or why there is none. */
export function StageCanvas(props: StageProps) {
  if (webGlSupported()) return <Stage {...props} />
  return <p className={styles.noStage}>这个浏览器画不出作品的画面，请换 Chrome 浏览器再试试。</p>
}

/** As high as the page has room for, in the proportions of the open project. */
function Stage({ vm, children }: StageProps) {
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
