import { boardCenter } from './art-board'
import { bitmapImage, type CostumeImage, clearBoard } from './costume'
import type { PaintFormat } from './formats'
import { copiesOf, getPaintingLayer, getRaster } from './layers'

/** The drawing at one moment. */
export interface UndoEntry {
  /** Copies of the painting layer's items. As text, every picture among them would be encoded at each stroke. */
  items: paper.Item[]
  /** What is painted on the board; a vector drawing has none. */
  painted?: CostumeImage<ImageData>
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

/** The first entry is the drawing as it was opened. */
export const shouldShowUndo = ({ pointer }: UndoState): boolean => pointer > 0
export const shouldShowRedo = ({ stack, pointer }: UndoState): boolean => pointer < stack.length - 1

export function performSnapshot(paintEditorFormat: PaintFormat): UndoEntry {
  return {
    items: copiesOf(getPaintingLayer().children),
    painted: paintEditorFormat === 'BITMAP' ? bitmapImage(false) : undefined,
    paintEditorFormat,
  }
}

/** Shows an entry's drawing again. */
export function restore({ items, painted }: UndoEntry): void {
  const layer = getPaintingLayer()
  clearBoard()
  layer.addChildren(copiesOf(items))
  if (!painted) return
  const { image, rotationCenterX, rotationCenterY } = painted
  getRaster().putImageData(image, boardCenter().subtract([rotationCenterX, rotationCenterY]))
}
