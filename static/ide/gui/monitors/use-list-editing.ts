import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { MonitorRecord } from '#ide/vm/monitors'
import type { Scalar } from '#ide/vm/variable'
import { useSession } from '../session/use-session'
import { type ActiveRow, commit, type EditedList } from './list-edits'
import { getMonitored, setMonitored } from './monitored-value'

export interface ListEditing {
  items: readonly Scalar[]
  row: ActiveRow | null
  isEditable: boolean
  /** Makes an edit; `row` is the row that was edited so far. */
  edit(change: (items: readonly Scalar[], row: ActiveRow) => EditedList): void
  type(text: string): void
  /** An input method begins or ends a word. */
  compose(isComposing: boolean): void
  /** Ends the editing of this row, and keeps what was typed. */
  leave(index: number): void
}

/** The monitored list, with the row that the student edits. */
export function useListEditing(record: MonitorRecord, isEditable: boolean): ListEditing {
  const { vm } = useSession()
  const [row, setRow] = useState<ActiveRow | null>(null)
  // Several events may come before the next drawing.
  const current = useRef(row)

  // An edit is there before the monitor hears of it.
  const read = (): readonly Scalar[] => {
    const stored = getMonitored(vm, record)
    const items = Array.isArray(stored) ? stored : record.value
    return Array.isArray(items) ? items : []
  }
  const show = (next: ActiveRow | null) => {
    current.current = next
    setRow(next)
  }
  const edit: ListEditing['edit'] = change => {
    if (!isEditable) return
    const items = read()
    const edited = change(items, current.current ?? { index: -1, text: '' })
    if (edited.items !== items) setMonitored(vm, record, [...edited.items])
    show(edited.row)
  }
  const keep = () => {
    if (!current.current) return
    const items = read()
    const edited = commit(items, current.current)
    if (edited !== items) setMonitored(vm, record, [...edited])
  }
  const leave = (index: number) => {
    if (current.current?.index !== index) return
    keep()
    show(null)
  }

  const finish = useEffectEvent(() => {
    if (current.current) leave(current.current.index)
  })
  // Half a word is none yet, and a running program would go on with half a text.
  const keepTyped = useEffectEvent(() => {
    if (!current.current?.isComposing && !vm.runtime.isPlaying()) keep()
  })
  // The page may end before the row is left.
  useEffect(() => vm.on('PROJECT_WILL_BE_READ', keepTyped), [vm])
  // Before a run begins: what is written later is undone with it.
  useEffect(() => vm.on('PROJECT_STOP_ALL', finish), [vm])
  // When the stage fills the window.
  useEffect(() => {
    if (!isEditable) finish()
  }, [isEditable])

  return {
    items: read(),
    row: isEditable ? row : null,
    isEditable,
    edit,
    type: text => current.current && show({ ...current.current, text }),
    compose: isComposing => current.current && show({ ...current.current, isComposing }),
    leave,
  }
}
