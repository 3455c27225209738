/*
 * Draws a straight line from the pressed point to the pointer through the shared shape drag, and
 * Shift turns it to the nearest eighth of a full turn.
 */
import paper from 'paper/dist/paper-core'
import type { PaintTool, Studio } from '../studio'
import { shapeDrag } from './shape-drag'

const step = 45

/**
 * The length stays: 50 degrees gives 50 / 45, rounded to 1, so 45.
 */
export const evenAngle = ({ length, angle }: paper.Point): paper.Point =>
  new paper.Point({ length, angle: Math.round(angle / step) * step })

export const lineTool = (studio: Studio): PaintTool =>
  shapeDrag(
    studio,
    // Without an outline colour a line would not be seen.
    (from, to, { strokeColor, fillColor, strokeWidth }) =>
      new paper.Path.Line({
        from,
        to,
        strokeColor: strokeColor ?? fillColor,
        strokeWidth,
        strokeCap: 'round',
      }),
    evenAngle,
  )
