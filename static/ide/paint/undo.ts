import paper from 'paper/dist/paper-core'
import { readSquares, type Squares, writeSquares } from './bitmap/undo-squares'
import { clearRaster, copiesOf, getPaintingLayer, getRaster, paintOn, shareCanvases } from './board-layers'
import type { PaintFormat } from './formats'
import { rootOf } from './selection'

/** The drawing at one moment. */
export interface UndoEntry {
  /** Copies of the painting layer's items. As text, every picture among them would be encoded at each stroke. */
  items: paper.Item[]
  /** What is painted on the board; a vector drawing has none. */
  painted?: Squares
  paintEditorFormat: PaintFormat
}

export interface UndoState {
  stack: UndoEntry[]
  /** The entry that the board shows; -1 without any. */
  pointer: number
}

export const noUndo: UndoState = { stack: [], pointer: -1 }
const maxEntries = 100

/** What could be done again is forgotten, and so is the oldest entry when there are too many. */
export function withEntry({ stack, pointer }: UndoState, entry: UndoEntry): UndoState {
  const entries = [...stack.slice(0, pointer + 1), entry].slice(-maxEntries)
  return { stack: entries, pointer: entries.length - 1 }
}

/** The copy of each item in the drawing that has stayed as it is since it was copied: all entries share it. */
const copies = new WeakMap<paper.Item, paper.Item>()

/** Forgets the copies of what has changed. The library lists that until it is asked. */
export function followChanges(): void {
  for (const { item } of paper.project.takeChanges() as { item?: paper.Item }[])
    if (item) copies.delete(rootOf(item))
}

const copyOf = (item: paper.Item): paper.Item => {
  const [copy] = copiesOf([item])
  shareCanvases(item, copy!)
  return copy!
}

/** @param before the last entry, to share with */
export function performSnapshot(paintEditorFormat: PaintFormat, before?: UndoEntry): UndoEntry {
  followChanges()
  const layer = getPaintingLayer()
  for (const item of layer.children) if (!copies.has(item)) copies.set(item, copyOf(item))
  const items = layer.children.map(item => copies.get(item)!)
  const isPainted = paintEditorFormat === 'BITMAP'
  const painted = isPainted ? readSquares(getRaster().context, before?.painted) : undefined
  return { items, painted, paintEditorFormat }
}

/** Shows an entry's drawing again. What is in it already stays. */
export function restore(entry: UndoEntry): void {
  const { items } = entry
  followChanges()
  const layer = getPaintingLayer()
  const there = new Map(layer.children.map(item => [copies.get(item), item]))
  const shown = items.map(copy => there.get(copy) ?? copyOf(copy))
  layer.removeChildren()
  restorePixels(entry)
  layer.addChildren(shown)
  followChanges()
  for (const [index, item] of shown.entries()) copies.set(item, items[index]!)
}

/** The same for what is painted alone. */
export function restorePixels({ painted }: UndoEntry): void {
  clearRaster()
  if (painted) writeSquares(paintOn(getRaster()), painted)
}
