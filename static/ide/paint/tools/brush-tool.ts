import { getPaintingLayer } from '../board-layers'
import { select } from '../selection'
import type { PaintTool, Studio } from '../studio'
import { strokeTool } from './stroke'

/** Draws filled shapes. */
export function brushTool(studio: Studio): PaintTool {
  const look = () => {
    select([])
    studio.setSelectedItems()
    return { color: studio.settings.fillColor, width: studio.settings.brushSize }
  }
  return strokeTool(getPaintingLayer, look, shape => {
    getPaintingLayer().addChild(shape)
    studio.onUpdateImage()
  })
}
