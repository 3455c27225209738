/*
 * Takes pixels away with a round tip; destination-out heeds only the tip's opacity, not its black.
 */
import type { PaintTool, Studio } from '../studio'
import { stampTool } from './bit-free-drawing'

export const bitEraserTool = (studio: Studio): PaintTool =>
  stampTool(studio, () => ({
    color: '#000',
    size: studio.settings.eraserSize,
    operation: 'destination-out',
  }))
