import { wrapIndex } from '#ide/vm/item-lists'
import type { Scalar } from '#ide/vm/variable'

/** The row that is edited, with what is typed in it so far. */
export interface ActiveRow {
  index: number
  text: string
  /** An input method still makes a word of what is typed. */
  isComposing?: boolean
}

/** A list after an edit, and the row to go on with. */
export interface EditedList {
  items: readonly Scalar[]
  row: ActiveRow | null
}

/** Every edit makes a new list: the old one may be in use elsewhere. */
export function activate(items: readonly Scalar[], index: number): EditedList {
  return { items, row: index in items ? { index, text: String(items[index]) } : null }
}

/** Puts the typed text into its row, unless the list has become shorter. */
export function commit(items: readonly Scalar[], { index, text }: ActiveRow): readonly Scalar[] {
  const isSame = !(index in items) || String(items[index]) === text
  return isSame ? items : items.with(index, text)
}

/** To the next row or the previous one, round both ends. */
export function step(items: readonly Scalar[], row: ActiveRow, by: 1 | -1): EditedList {
  return activate(commit(items, row), wrapIndex(row.index + by, items.length))
}

export function insert(items: readonly Scalar[], row: ActiveRow, before: boolean): EditedList {
  const index = Math.min(before ? row.index : row.index + 1, items.length)
  return activate(commit(items, row).toSpliced(index, 0, ''), index)
}

export function remove(items: readonly Scalar[], { index }: ActiveRow): EditedList {
  const rest = items.toSpliced(index, 1)
  return activate(rest, Math.min(rest.length - 1, index))
}

export function append(items: readonly Scalar[]): EditedList {
  return activate([...items, ''], items.length)
}
