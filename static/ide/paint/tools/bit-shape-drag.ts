/*
 * Runs the drag behind the bitmap shapes. Each move clears a preview raster and draws the shape on
 * it anew, so the painted raster stays untouched until the release copies the preview over and
 * reports one edit.
 */
import { createRaster, getRaster, paintOn } from '../board-layers'
import { inkColor, type PaintSettings, type PaintTool, type Studio } from '../studio'
import { showMarks } from './marks'
import { evenSides } from './shape-drag'

type Draw = (
  context: CanvasRenderingContext2D,
  from: paper.Point,
  to: paper.Point,
  settings: PaintSettings,
) => void

/** Shows a shape from one corner to the other, pixel by pixel, and paints it when the pointer is let go. */
export function bitShapeDrag(
  studio: Studio,
  draw: Draw,
  even: (way: paper.Point) => paper.Point = evenSides,
): PaintTool {
  let from: paper.Point
  let preview: paper.Raster | undefined
  return {
    cursor: 'crosshair',
    down({ point }) {
      from = point.floor()
    },
    drag({ point, shiftKey }) {
      const { settings } = studio
      if (!preview) {
        preview = createRaster()
        showMarks([preview])
      }
      // Whole pixels only: a press at (3.7, 2.2) and a move to (10.5, 8.9) give a way of (7, 6)
      // from (3, 2).
      const way = point.floor().subtract(from)
      const context = paintOn(preview)
      context.clearRect(0, 0, preview.width, preview.height)
      context.fillStyle = settings.fillColor ?? inkColor
      draw(context, from, from.add(shiftKey ? even(way) : way), settings)
    },
    up() {
      // The preview is made by the first drag, so a mere click paints nothing.
      if (!preview) return
      paintOn(getRaster()).drawImage(preview.canvas, 0, 0)
      preview = undefined
      studio.onUpdateImage()
    },
  }
}
