/*
 * Stretches a rectangle between the pressed point and the pointer by the shared shape drag; Shift
 * makes a square.
 */
import paper from 'paper/dist/paper-core'
import type { PaintTool, Studio } from '../studio'
import { shapeDrag } from './shape-drag'

export const rectTool = (studio: Studio): PaintTool =>
  shapeDrag(
    studio,
    (from, to, { fillColor, strokeColor, strokeWidth }) =>
      new paper.Path.Rectangle({ from, to, fillColor, strokeColor, strokeWidth }),
  )
