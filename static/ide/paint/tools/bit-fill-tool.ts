import { floodFill, floodFillAll } from '../bitmap/flood-fill'
import { getRaster, paintOn } from '../board-layers'
import type { PaintTool, Studio } from '../studio'

/** Fills the area around the pressed pixel; with Shift, all that has its colour. */
export function bitFillTool(studio: Studio): PaintTool {
  return {
    cursor: 'crosshair',
    down({ point: { x, y }, shiftKey }) {
      const { fillColor } = studio.settings
      const { width, height } = getRaster()
      if (!fillColor || x < 0 || y < 0 || x >= width || y >= height) return
      const board = paintOn(getRaster())
      const fill = shiftKey ? floodFillAll : floodFill
      if (fill(x, y, fillColor, board, board)) studio.onUpdateImage()
    },
  }
}
