import { type PointerEvent, useLayoutEffect, useRef } from 'react'
import type { MonitorRecord } from '#ide/vm/monitors'
import { useSession } from '../session/use-session'
import {
  addMonitorRect,
  getClearPosition,
  getInitialPosition,
  moveMonitorRect,
  type Point,
  removeMonitorRect,
  resizeMonitorRect,
} from '../store/monitor-layout'
import { useGui } from '../store/store'
import { followDrag } from './follow-drag'
import styles from './Monitor.module.css'

export interface MonitorProps {
  record: MonitorRecord
  /** It can be dragged, and edited where it holds a list. */
  isArrangeable: boolean
  /** Page pixels for each stage pixel. */
  scale: number
  stageWidth: number
  stageHeight: number
}

/** Finds the monitor its place when it appears, keeps it on the stage, and lets it be dragged. */
export function useMonitorPlace({ record, isArrangeable, scale, stageWidth, stageHeight }: MonitorProps) {
  const { id, x, y, mode } = record
  const { vm, store, edits } = useSession()
  const box = useRef<HTMLDivElement>(null)
  const place = useGui(gui => gui.monitorLayout.monitors[id]?.upperStart)

  // The record's place counts only when the monitor appears.
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height } = box.current!
    const layout = store.getState().scratchGui.monitorLayout
    const isStored = x !== null && y !== null && !layout.savedMonitorPositions[id]
    const { upperStart, lowerEnd } = isStored
      ? { upperStart: { x, y }, lowerEnd: { x: x + width, y: y + height } }
      : getInitialPosition(layout, id, width, height)
    store.dispatch(addMonitorRect(id, upperStart, lowerEnd, isStored))
    return () => {
      store.dispatch(removeMonitorRect(id))
    }
  }, [id, store])

  // Saved works hold the places that the student sees.
  useLayoutEffect(() => {
    if (place && (place.x !== x || place.y !== y)) vm.runtime.requestUpdateMonitor({ id, ...place })
  }, [vm, id, place, x, y])

  useLayoutEffect(() => {
    const { offsetWidth, offsetHeight } = box.current!
    store.dispatch(resizeMonitorRect(id, offsetWidth, offsetHeight))
  })

  // A slider is higher than the value alone, and must not end up under the list below it.
  const lastMode = useRef(mode)
  useLayoutEffect(() => {
    if (lastMode.current === mode) return
    lastMode.current = mode
    const { offsetWidth, offsetHeight } = box.current!
    const layout = store.getState().scratchGui.monitorLayout
    const free = getClearPosition(layout, id, offsetWidth, offsetHeight)
    if (free) store.dispatch(moveMonitorRect(id, free.x, free.y))
  }, [id, store, mode])

  // On a smaller stage only the box moves in: its place is kept for the larger one.
  useLayoutEffect(() => {
    if (place) putAt(box.current!, place, stageWidth, stageHeight)
  }, [place, stageWidth, stageHeight])

  const drag = (event: PointerEvent) => {
    // A finger on the rows of a list scrolls them.
    const held = event.pointerType === 'touch' ? '.no-drag, ol' : '.no-drag'
    if (!isArrangeable || event.button !== 0 || (event.target as Element).closest(held)) return
    const element = box.current!
    const start = { x: element.offsetLeft, y: element.offsetTop }
    followDrag(
      event.nativeEvent,
      element,
      (across, down) => {
        element.classList.add(styles.dragged!)
        const moved = { x: Math.round(start.x + across / scale), y: Math.round(start.y + down / scale) }
        putAt(element, moved, stageWidth, stageHeight)
      },
      () => {
        element.classList.remove(styles.dragged!)
        if (!element.isConnected) return
        store.dispatch(moveMonitorRect(id, element.offsetLeft, element.offsetTop))
        edits.readoutArranged()
      },
    )
  }
  return { box, drag }
}

/** As near to the place as the stage has room for. */
function putAt(element: HTMLElement, { x, y }: Point, stageWidth: number, stageHeight: number): void {
  element.style.left = `${Math.max(0, Math.min(x, stageWidth - element.offsetWidth))}px`
  element.style.top = `${Math.max(0, Math.min(y, stageHeight - element.offsetHeight))}px`
}
