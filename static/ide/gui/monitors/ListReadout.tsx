/*
 * Shows a list monitor as a box with a header, the rows and a footer for adding items and
 * resizing. `useListEditing` supplies the items and the editing state, which the rows and the add
 * button share. The size lives here while the corner is pulled and goes to the runtime once the
 * drag ends.
 */
import type { PointerEvent } from 'react'
import { useState } from 'react'
import { FormattedMessage } from 'react-intl'
import type { MonitorRecord } from '#ide/vm/monitors'
import { useSession } from '../session/use-session'
import { followDrag } from './follow-drag'
import styles from './ListReadout.module.css'
import { ListRows } from './ListRows'
import { append } from './list-edits'
import { useListEditing } from './use-list-editing'

interface ListReadoutProps {
  record: MonitorRecord
  label: string
  color: string
  /** The student may edit the list and resize the box now. */
  isEditable: boolean
  isCloud: boolean
  /** Page pixels for each stage pixel. */
  scale: number
}

/** Of the header and of the footer. */
const barHeight = 34
const usualSize = { width: 150, height: 300 }
const limit = (size: number, low: number, high: number) => Math.round(Math.max(low, Math.min(size, high)))

/** A list's items in a box of their own. */
export function ListReadout({ record, label, color, isEditable, isCloud, scale }: ListReadoutProps) {
  const { vm, edits } = useSession()
  // Taken from the record at mounting only; a width or height of 0 falls back to the usual one.
  const [size, setSize] = useState({
    width: record.width || usualSize.width,
    height: record.height || usualSize.height,
  })
  const editing = useListEditing(record, isEditable && !isCloud)

  const resize = (event: PointerEvent<HTMLElement>) => {
    // Otherwise the press would also reach the monitor around the box and start moving it.
    event.stopPropagation()
    if (!isEditable) return
    // Outside the state, because `size` in this closure stays as it was at the press, while the
    // end of the drag needs the last values.
    let { width, height } = size
    followDrag(
      event.nativeEvent,
      event.currentTarget,
      (across, down) => {
        // `across` counts from the press, so it is added to the size at the press. At scale 2,
        // pulling 40 page pixels widens 150 to 170; pulling inwards stops at 150.
        width = limit(size.width + across / scale, 150, 720)
        height = limit(size.height + down / scale, 90, 540)
        setSize({ width, height })
      },
      () => {
        vm.runtime.requestUpdateMonitor({ id: record.id, width, height })
        edits.readoutArranged()
      },
    )
  }

  return (
    <div className={styles.list} style={size}>
      <header className={styles.header}>{label}</header>
      <ListRows editing={editing} height={size.height - 2 * barHeight} color={color} />
      <footer className={styles.footer}>
        {isCloud ? (
          <span />
        ) : (
          <button
            type="button"
            className="no-drag"
            aria-label="添加一项"
            disabled={!isEditable}
            onClick={() => editing.edit(append)}
          >
            +
          </button>
        )}
        <span>
          <FormattedMessage
            id="gui.monitor.listMonitor.listLength"
            defaultMessage="length {length}"
            values={{ length: editing.items.length }}
          />
        </span>
        <span className={`no-drag ${styles.handle}`} title="调整大小" onPointerDown={resize}>
          =
        </span>
      </footer>
    </div>
  )
}
