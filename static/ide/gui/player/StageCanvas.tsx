import { useLayoutEffect, useRef } from 'react'
import { RenderWebGL } from '#ide/render/renderer'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import styles from './PlayerPage.module.css'
import { followPointer } from './pointer'

const height = 540

/** The stage, as high as the page has room for, in the proportions of the open project. */
export function StageCanvas({ vm }: { vm: VirtualMachine }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  // The renderer must be there before the first project opens.
  useLayoutEffect(() => {
    const renderer = new RenderWebGL(canvas.current!, -480, 480, -360, 360)
    const setSize = ([stageWidth, stageHeight]: [number, number]) => {
      vm.runtime.setStageSize([stageWidth, stageHeight])
      renderer.setStageSize(-stageWidth / 2, stageWidth / 2, -stageHeight / 2, stageHeight / 2)
      renderer.resize(Math.round((height * stageWidth) / stageHeight), height)
    }
    vm.attachRenderer(renderer)
    vm.setStageChangeLisenner(setSize)
    setSize([960, 720])
    return followPointer(canvas.current!, vm)
  }, [vm])
  return <canvas ref={canvas} className={styles.stage} />
}
