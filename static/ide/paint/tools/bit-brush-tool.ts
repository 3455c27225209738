import type { PaintTool, Studio } from '../studio'
import { stampTool } from './bit-free-drawing'

export const bitBrushTool = (studio: Studio): PaintTool =>
  stampTool(studio, () => ({
    color: studio.settings.fillColor,
    size: studio.settings.brushSize,
    operation: 'source-over',
  }))
