/*
 * Shows the items of a list in a scrolling box, with an input in place of the active row. The
 * scroll position in `top` decides which rows exist in the page, and each is placed by its index
 * inside a list of full height. The text being typed and the active row belong to `ListEditing`;
 * rows, keys and buttons only ask it for edits, and a new active row is then scrolled into view.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react'
import { FormattedMessage } from 'react-intl'
import { composes } from '#common/ui/typing'
import styles from './ListRows.module.css'
import { type ActiveRow, activate, insert, remove, step } from './list-edits'
import { valueText } from './monitor-readout'
import type { ListEditing } from './use-list-editing'

/**
 * In pixels. Scrolling, the choice of rows and their placing all reckon with it, so every row must
 * have this height.
 */
const rowHeight = 36

interface ListRowsProps {
  editing: ListEditing
  height: number
  color: string
}

/** Draws the rows in view alone, however long the list is. */
export function ListRows({ editing, height, color }: ListRowsProps) {
  const { items, row, isEditable, edit } = editing
  const body = useRef<HTMLDivElement>(null)
  const [top, setTop] = useState(0)
  const count = items.length
  const activeIndex = row?.index

  // Scrolls no further than needed to show the whole row. With height 232, row 9 starts at 324 and
  // ends at 360, so a box at 0 moves to 128; a box at 500 moves up to 72 for row 2.
  const reveal = (index: number) => {
    const element = body.current!
    const rowTop = index * rowHeight
    element.scrollTop = Math.max(rowTop + rowHeight - height, Math.min(element.scrollTop, rowTop))
    // Read back, because the browser keeps the position within the possible range.
    setTop(element.scrollTop)
  }
  // Scrolling by hand stays until the next edit.
  useLayoutEffect(() => {
    if (activeIndex !== undefined) reveal(activeIndex)
  }, [activeIndex])
  // What a program appends stays in view.
  useLayoutEffect(() => {
    // Leaves the box alone while a row is edited. For an empty list the index is -1, and the
    // browser turns the negative position into 0.
    if (activeIndex === undefined) reveal(count - 1)
  }, [count])

  const numberWidth = `${Math.max(2, String(count).length)}ch`
  const first = Math.floor(top / rowHeight)
  // One row more than fits, since the first may be cut off. With height 232 and `top` 128 these
  // are 8 rows from index 3; a list of 10 items leaves 7. If the list has shrunk above `first`,
  // the length is negative and yields no rows.
  const inView = Array.from(
    { length: Math.min(count - first, Math.ceil(height / rowHeight) + 1) },
    (_, place) => first + place,
  )
  // The editor keeps its text and its focus when it is scrolled away.
  if (activeIndex !== undefined && !inView.includes(activeIndex)) inView.push(activeIndex)

  return (
    <div
      ref={body}
      className={styles.body}
      style={{ height }}
      onScroll={event => setTop(event.currentTarget.scrollTop)}
    >
      {count === 0 && (
        <p className={styles.empty}>
          <FormattedMessage id="gui.monitor.listMonitor.empty" defaultMessage="(empty)" />
        </p>
      )}
      <ol className={styles.rows} style={{ height: count * rowHeight }}>
        {inView.map(index => (
          <li key={index} style={{ top: index * rowHeight }}>
            <span className={styles.number} style={{ width: numberWidth }}>
              {index + 1}
            </span>
            {row && index === activeIndex ? (
              <span className={styles.value} style={{ background: color }}>
                <RowEditor row={row} editing={editing} />
              </span>
            ) : (
              <span
                className={styles.value}
                style={{ background: color }}
                onClick={() => isEditable && edit(items => activate(items, index))}
              >
                {valueText(items[index])}
              </span>
            )}
          </li>
        ))}
      </ol>
    </div>
  )
}

function RowEditor({ row, editing }: { row: ActiveRow; editing: ListEditing }) {
  const { edit, type, compose, leave } = editing
  const pressKey = (event: KeyboardEvent) => {
    const { key, shiftKey } = event
    // These keys also choose and end words of the Chinese input method.
    if (composes(event.nativeEvent)) return
    if (key === 'Tab' || key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault()
      // Shift turns Tab round, but makes no difference to the arrows. The default is prevented
      // above, so that Tab does not move the focus out of the editor.
      const back = key === 'ArrowUp' || (key === 'Tab' && shiftKey)
      edit((items, row) => step(items, row, back ? -1 : 1))
    } else if (key === 'Enter') edit((items, row) => insert(items, row, shiftKey))
  }
  return (
    <>
      <input
        autoFocus
        className={`no-drag ${styles.editor}`}
        aria-label={`第${row.index + 1}项`}
        autoComplete="off"
        spellCheck={false}
        value={row.text}
        onFocus={event => event.target.select()}
        onChange={event => type(event.target.value)}
        onCompositionStart={() => compose(true)}
        onCompositionEnd={() => compose(false)}
        onKeyDown={pressKey}
        onBlur={() => leave(row.index)}
      />
      <button
        type="button"
        className={`no-drag ${styles.remove}`}
        aria-label="删除这一项"
        // The editor must not lose the focus first: that would end the editing.
        onMouseDown={event => {
          event.preventDefault()
          edit(remove)
        }}
      >
        {'✖\uFE0E'}
      </button>
    </>
  )
}
