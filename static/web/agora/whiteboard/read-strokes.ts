import { type BoardEntry, type BoardShapes, type PptStroke, PptStrokeType } from '#common/school/slide-board'

/** A list as it has come; nothing for what cannot be read. */
export function readEntries(text: string | undefined): BoardEntry[] {
  const list = readJson(text ?? '')
  return Array.isArray(list) ? list : []
}

export function readJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** The newer list, with the entries themselves that stood there before: they need no painting. */
export function renewed(before: BoardEntry[], after: BoardEntry[]): BoardEntry[] {
  return after.map((entry, index) => {
    const old = before[index]
    return old && JSON.stringify(old) === JSON.stringify(entry) ? old : entry
  })
}

type StrokeInfo = Record<string, unknown> & { color: string; size: number; params: unknown }

const methods = {
  [PptStrokeType.ROUND]: 'mergeRound',
  [PptStrokeType.RECT]: 'mergeRect',
  [PptStrokeType.ARROW]: 'mergeArrow',
} as const

/** What the teacher has just drawn, as an entry of the list. */
export function entryOf({ type, info = '' }: PptStroke): BoardEntry | undefined {
  const drawn = readJson(info) as StrokeInfo | null
  if (!drawn) return
  const { color, size, params } = drawn
  if (type === PptStrokeType.LINE) {
    const { begin_point, controlPoint, endPoint } = drawn
    const curve = { begin_point, controlPoint, endPoint } as BoardShapes['drawLine'][number]
    return { method: 'drawLine', color, size, params: [curve] }
  }
  if (type === PptStrokeType.TEXT) {
    const { val, x, y } = drawn
    return { method: 'fillText', color, size, params: { val, x, y } as BoardShapes['fillText'] }
  }
  const method = methods[type as keyof typeof methods]
  return method && ({ method, color, size, params } as BoardEntry)
}
