import { memo, type PointerEvent, useLayoutEffect, useRef, useState } from 'react'
import { useIntl } from 'react-intl'
import type { MonitorMode, MonitorRecord } from '#ide/vm/monitors'
import { ContextMenu } from '../kit/ContextMenu'
import { useSession } from '../layout/use-session'
import {
  addMonitorRect,
  getInitialPosition,
  moveMonitorRect,
  type Point,
  removeMonitorRect,
  resizeMonitorRect,
} from '../store/monitor-layout'
import { useGui } from '../store/store'
import { followDrag } from './follow-drag'
import { ListReadout } from './ListReadout'
import styles from './Monitor.module.css'
import { modesOf, nextMode } from './modes'
import { monitorReadout, valueText } from './monitor-readout'
import { categoryColors } from './reporter-labels'
import { SliderRangeModal } from './SliderRangeModal'
import { SliderReadout } from './SliderReadout'
import { useBlockText } from './use-block-text'

interface MonitorProps {
  record: MonitorRecord
  /** It can be dragged, and edited where it holds a list. */
  isArrangeable: boolean
  /** Page pixels for each stage pixel. */
  scale: number
  stageWidth: number
  stageHeight: number
}

/** One value on the stage. It redraws only when its own record changes. */
export const Monitor = memo(function Monitor(props: MonitorProps) {
  const { record, isArrangeable } = props
  const { id, opcode, mode, sliderMin, sliderMax } = record
  const { vm } = useSession()
  const { box, drag } = useArrangement(props)
  const { formatMessage } = useIntl()
  const [isRangeOpen, setRangeOpen] = useState(false)
  const { label, category } = monitorReadout(record, useBlockText())

  const change = (fields: Partial<MonitorRecord>) => {
    vm.runtime.requestUpdateMonitor({ id, ...fields })
    vm.runtime.refreshMonitors()
  }
  const toMode = (mode: MonitorMode) => () => change({ mode })
  const entries = [
    {
      label: formatMessage({ id: 'gui.monitor.contextMenu.default', defaultMessage: 'normal readout' }),
      onClick: toMode('default'),
    },
    {
      label: formatMessage({ id: 'gui.monitor.contextMenu.large', defaultMessage: 'large readout' }),
      onClick: toMode('large'),
    },
  ]
  if (modesOf(opcode).includes('slider'))
    entries.push(
      {
        label: formatMessage({ id: 'gui.monitor.contextMenu.slider', defaultMessage: 'slider' }),
        onClick: toMode('slider'),
      },
      {
        label: formatMessage({
          id: 'gui.monitor.contextMenu.setSliderRange',
          defaultMessage: '设置滑杆最小值和最大值',
        }),
        onClick() {
          vm.stopAll()
          setRangeOpen(true)
        },
      },
    )

  const color = categoryColors[category]
  const isList = mode === 'list'
  return (
    <>
      <ContextMenu entries={isList ? [] : entries} disabled={!isArrangeable}>
        <div
          ref={box}
          className={`${styles.monitor} ${isArrangeable ? styles.arrangeable : ''}`}
          data-monitor={label}
          onPointerDown={drag}
          onDoubleClick={() => isArrangeable && !isList && change({ mode: nextMode(opcode, mode) })}
        >
          {isList ? (
            <ListReadout
              record={record}
              label={label}
              color={color}
              isEditable={isArrangeable}
              isCloud={category === 'list_cloud'}
            />
          ) : mode === 'large' ? (
            <output className={styles.large} style={{ background: color }}>
              {valueText(record.value)}
            </output>
          ) : (
            <>
              <div className={styles.row}>
                <span className={styles.label}>{label}</span>
                <output className={styles.value} style={{ background: color }}>
                  {valueText(record.value)}
                </output>
              </div>
              {mode === 'slider' && <SliderReadout record={record} />}
            </>
          )}
        </div>
      </ContextMenu>
      {isRangeOpen && (
        <SliderRangeModal
          min={sliderMin}
          max={sliderMax}
          onCancel={() => setRangeOpen(false)}
          onConfirm={(sliderMin, sliderMax) => {
            change({ sliderMin, sliderMax })
            setRangeOpen(false)
          }}
        />
      )}
    </>
  )
})

/** Finds the monitor its place when it appears, keeps it on the stage, and lets it be dragged. */
function useArrangement({ record, isArrangeable, scale, stageWidth, stageHeight }: MonitorProps) {
  const { id, x, y } = record
  const { vm, store } = useSession()
  const box = useRef<HTMLDivElement>(null)
  const place = useGui(gui => gui.monitorLayout.monitors[id]?.upperStart)

  // The record's place counts only when the monitor appears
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

  // On a smaller stage only the box moves in: its place is kept for the larger one.
  useLayoutEffect(() => {
    if (place) putAt(box.current!, place, stageWidth, stageHeight)
  }, [place, stageWidth, stageHeight])

  const drag = (event: PointerEvent) => {
    if (!isArrangeable || event.button !== 0 || (event.target as Element).closest('.no-drag')) return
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
        if (element.isConnected) store.dispatch(moveMonitorRect(id, element.offsetLeft, element.offsetTop))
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
