/*
 * Adds each finished stroke to the painting layer as a shape and reports the edit.
 */
import { getPaintingLayer } from '../board-layers'
import { select } from '../selection'
import { inkColor, type PaintTool, type Studio } from '../studio'
import { strokeTool } from './free-drawing'

/** Draws filled shapes. */
export function brushTool(studio: Studio): PaintTool {
  // Asking for the look also empties the selection. The outline colour steps in for a missing
  // fill, and inkColor for both.
  const look = () => {
    select([])
    studio.setSelectedItems()
    const { fillColor, strokeColor, brushSize } = studio.settings
    return { color: fillColor ?? strokeColor ?? inkColor, width: brushSize }
  }
  return strokeTool(getPaintingLayer, look, shape => {
    getPaintingLayer().addChild(shape)
    studio.onUpdateImage()
  })
}
