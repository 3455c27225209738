/*
 * Stretches an ellipse between the pressed point and the pointer by the shared shape drag; Shift
 * makes a circle.
 */
import paper from 'paper/dist/paper-core'
import type { PaintTool, Studio } from '../studio'
import { shapeDrag } from './shape-drag'

export const ovalTool = (studio: Studio): PaintTool =>
  shapeDrag(
    studio,
    (from, to, { fillColor, strokeColor, strokeWidth }) =>
      new paper.Path.Ellipse({ from, to, fillColor, strokeColor, strokeWidth }),
  )
