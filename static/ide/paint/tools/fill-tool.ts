import paper from 'paper/dist/paper-core'
import { getPaintingLayer } from '../layers'
import { itemAt } from '../selection'
import type { PaintTool, Studio } from '../studio'

/** The topmost shape around a point, also one without a filling. */
function shapeAround(point: paper.Point): paper.Item | undefined {
  const around = (item: paper.Item) => item instanceof paper.Path && item.closed && item.contains(point)
  return getPaintingLayer().getItems({ match: around }).at(-1)
}

/** Gives the shape under the pointer the fill colour. A line has no area and takes it as its outline. */
export function fillTool(studio: Studio): PaintTool {
  return {
    cursor: 'crosshair',
    down({ point }) {
      const item = itemAt(point) ?? shapeAround(point)
      if (!item || item instanceof paper.Raster) return
      const isLine = item instanceof paper.Path && !item.closed && !item.fillColor
      const color = studio.settings.fillColor as unknown as paper.Color
      if (isLine) item.strokeColor = color
      else item.fillColor = color
      studio.onUpdateImage()
    },
  }
}
