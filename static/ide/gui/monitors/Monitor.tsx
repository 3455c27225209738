/*
 * Draws one monitor in its current mode, as a list, a large value, or a labelled value with or
 * without a slider, and lets it be moved and changed. The menu, the double click and the range
 * dialog all go through `change`, which hands the new fields to the runtime. The picture then
 * follows from the record that comes back in the props, not from state kept here.
 */
import { memo, useState } from 'react'
import { useIntl } from 'react-intl'
import type { MonitorMode, MonitorRecord } from '#ide/vm/monitors'
import { ContextMenu } from '../kit/ContextMenu'
import { useSession } from '../session/use-session'
import { ListReadout } from './ListReadout'
import styles from './Monitor.module.css'
import { modesOf, nextMode } from './modes'
import { monitorReadout, valueText } from './monitor-readout'
import { categoryColors } from './reporter-labels'
import { SliderRangeModal } from './SliderRangeModal'
import { SliderReadout } from './SliderReadout'
import { useBlockText } from './use-block-text'
import { type MonitorProps, useMonitorPlace } from './use-monitor-place'

/** One value on the stage. It redraws only when its own record changes. */
export const Monitor = memo(function Monitor(props: MonitorProps) {
  // `memo` compares the props one by one by identity, so a record altered in place would not be
  // redrawn.
  const { record, isArrangeable, scale } = props
  const { id, opcode, mode, sliderMin, sliderMax } = record
  const { vm, edits } = useSession()
  const { box, drag } = useMonitorPlace(props)
  const { formatMessage } = useIntl()
  const [isRangeOpen, setRangeOpen] = useState(false)
  const { label, category } = monitorReadout(record, useBlockText())

  // Sends the id and the changed fields alone. The refresh follows the request, and the edit is
  // announced last.
  const change = (fields: Partial<MonitorRecord>) => {
    vm.runtime.requestUpdateMonitor({ id, ...fields })
    vm.runtime.refreshMonitors()
    edits.readoutArranged()
  }
  // Returns a handler: the mode changes on the click, not while the entries are built.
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
  // The slider and its range are offered only for opcodes that have that mode.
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
          // Running scripts end as soon as the dialog is asked for, and cancelling it does not
          // start them again.
          vm.stopAll()
          setRangeOpen(true)
        },
      },
    )

  const color = categoryColors[category]
  // A list has no other modes to choose here: it gets an empty menu, and a double click on it
  // changes nothing.
  const isList = mode === 'list'
  return (
    <>
      <ContextMenu
        entries={isList ? [] : entries}
        disabled={!isArrangeable}
        // Who pulls the slider often holds it.
        holdTime={mode === 'slider' ? 0 : 1000}
      >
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
              scale={scale}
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
            // Both bounds go in one change, so no record holds a new minimum beside an old
            // maximum. The dialog is mounted anew at each opening and so starts from the bounds of
            // the record at that time.
            change({ sliderMin, sliderMax })
            setRangeOpen(false)
          }}
        />
      )}
    </>
  )
})
