/*
 * Draws a filled or outlined rectangle between the two ends of a drag.
 */
import paper from 'paper/dist/paper-core'
import { fillRect, outlineRect } from '../bitmap/rectangle'
import type { PaintTool, Studio } from '../studio'
import { bitShapeDrag } from './bit-shape-drag'

export const bitRectTool = (studio: Studio): PaintTool =>
  bitShapeDrag(studio, (context, from, to, { isFilled, strokeWidth }) => {
    const { center, width, height } = new paper.Rectangle(from, to)
    // The place is only in the matrix: from (10, 10) to (30, 50) gives 20 by 40, moved to (20,
    // 30).
    const rect = { width, height, matrix: new paper.Matrix().translate(center) }
    if (isFilled) fillRect(rect, context)
    else outlineRect(rect, strokeWidth, context)
  })
