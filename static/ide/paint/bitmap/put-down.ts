import paper from 'paper/dist/paper-core'
import { copiesOf, getPaintingLayer, getRaster, pictureOf } from '../board-layers'
import { commitSelectionToBitmap } from './commit-selection'

/** Whatever floats over the painted board becomes a part of it. */
export function putDown(): void {
  for (const item of [...getPaintingLayer().children]) {
    if (item instanceof paper.Raster) commitSelectionToBitmap(item, getRaster())
    item.remove()
  }
}

/** The painted board with all that floats over it, which goes on floating. */
export function boardAsSeen(): paper.Raster {
  const board = getRaster()
  const floating = getPaintingLayer().children.filter(({ bounds }) => bounds.width && bounds.height)
  if (floating.length === 0) return board
  const [copy] = copiesOf([board]) as [paper.Raster]
  for (const item of floating)
    commitSelectionToBitmap(item instanceof paper.Raster ? item : pictureOf(item), copy)
  return copy
}
