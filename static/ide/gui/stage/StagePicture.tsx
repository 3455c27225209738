/*
 * Places the renderer's canvas in a box and connects the pointer on it with the VM. followPointer
 * asks back for the current situation and, except on an iPad, reports moves, which end up in the
 * stage state for others to show.
 */
import { useLayoutEffect, useRef } from 'react'
import { isIpad } from '../kit/device'
import { useSession } from '../session/use-session'
import type { GuiState } from '../store/slices'
import { isEditorStage } from './editor-stage'
import { followPointer } from './follow-pointer'
import type { Situation } from './may-drag'
import { readoutOf } from './pointer-geometry'
import styles from './StagePicture.module.css'
import { stageRenderer } from './stage-renderer'
import { stageState } from './stage-state'

/** What the program draws, with the pointer on it. */
export function StagePicture() {
  const { vm, store } = useSession()
  const box = useRef<HTMLDivElement>(null)

  // The first project may open as soon as the screens are there.
  useLayoutEffect(() => {
    // React has no children of its own in this box, so redrawing leaves the canvas alone.
    box.current!.prepend(stageRenderer(vm).canvas)
    return followPointer(vm, {
      // A function and not a value, because the effect outlives many changes of the store and a
      // value would go stale.
      situation: () => situationOf(store.getState().scratchGui, vm.runtime.isRunningScripts()),
      onMove: isIpad ? undefined : showPointer,
    })
  }, [vm, store])

  function showPointer(x: number, y: number) {
    const { STAGE_WIDTH: width, STAGE_HEIGHT: height } = vm.runtime
    stageState.set({ pointer: readoutOf(x, y, { width, height }) })
  }

  return <div ref={box} className={styles.picture} onContextMenu={event => event.preventDefault()} />
}

function situationOf(gui: GuiState, areScriptsRunning: boolean): Situation {
  return { isEditing: isEditorStage(gui), isToggleOn: gui.stageControl.isToggleOn, areScriptsRunning }
}
