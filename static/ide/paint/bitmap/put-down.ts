import paper from 'paper/dist/paper-core'
import { getPaintingLayer, getRaster } from '../layers'
import { commitSelectionToBitmap } from './commit-selection'

/** Whatever floats over the painted board becomes a part of it. */
export function putDown(): void {
  for (const item of [...getPaintingLayer().children]) {
    if (item instanceof paper.Raster) commitSelectionToBitmap(item, getRaster())
    item.remove()
  }
}
