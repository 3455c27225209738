/*
 * Paints with a round tip in the fill colour, or in inkColor when there is none.
 */
import { inkColor, type PaintTool, type Studio } from '../studio'
import { stampTool } from './bit-free-drawing'

export const bitBrushTool = (studio: Studio): PaintTool =>
  stampTool(studio, () => ({
    color: studio.settings.fillColor ?? inkColor,
    size: studio.settings.brushSize,
    operation: 'source-over',
  }))
