/*
 * Draws a straight line by stamping a tip as wide as strokeWidth from one end to the other; Shift
 * bends the way through evenAngle.
 */
import { brushStamp } from '../bitmap/brush-mark'
import { forEachLinePoint } from '../bitmap/line-points'
import type { PaintTool, Studio } from '../studio'
import { bitShapeDrag } from './bit-shape-drag'
import { evenAngle } from './line-tool'

export const bitLineTool = (studio: Studio): PaintTool =>
  bitShapeDrag(
    studio,
    (context, from, to, { strokeWidth }) => forEachLinePoint(from, to, brushStamp(context, strokeWidth)),
    evenAngle,
  )
