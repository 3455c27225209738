/*
 * Draws an ellipse that fills the frame between the two ends of a drag.
 */
import paper from 'paper/dist/paper-core'
import { drawEllipse } from '../bitmap/ellipse'
import type { PaintTool, Studio } from '../studio'
import { bitShapeDrag } from './bit-shape-drag'

export const bitOvalTool = (studio: Studio): PaintTool =>
  bitShapeDrag(studio, (context, from, to, { isFilled, strokeWidth }) => {
    const { center, width, height } = new paper.Rectangle(from, to)
    // The radii are halves of the frame: 40 by 20 gives 20 and 10.
    drawEllipse(
      {
        position: center,
        radiusX: width / 2,
        radiusY: height / 2,
        matrix: new paper.Matrix(),
        isFilled,
        thickness: strokeWidth,
      },
      context,
    )
  })
