import { brushStamp } from './brush-mark'
import { forEachLinePoint } from './line-points'

export interface Place {
  x: number
  y: number
}

/** A rectangle around its own origin, with the matrix that puts it on the board. */
export interface TransformedRect {
  width: number
  height: number
  matrix: paper.Matrix
}

/**
 * Calls back with each row of the pixels whose middle lies in the rectangle: from `start` on, but not `end` itself.
 * Answers false when the matrix leaves nothing of the rectangle.
 */
export function forEachRow(
  { width, height, matrix }: TransformedRect,
  callback: (y: number, start: number, end: number) => void,
): boolean {
  if (!matrix.isInvertible()) return false
  const { a, b, c, d, tx, ty } = matrix.inverted()
  const corners = cornersOf({ width, height, matrix })
  const [left, right] = [Math.min(...corners.map(({ x }) => x)), Math.max(...corners.map(({ x }) => x))]
  const [top, bottom] = [Math.min(...corners.map(({ y }) => y)), Math.max(...corners.map(({ y }) => y))]
  for (let y = Math.ceil(top - 0.5); y < Math.ceil(bottom - 0.5); y++) {
    let [from, to] = [left, right]
    // Along a row, both of the rectangle's own coordinates grow evenly.
    for (const [slope, offset, half] of [
      [a, c * (y + 0.5) + tx, width / 2],
      [b, d * (y + 0.5) + ty, height / 2],
    ] as const) {
      if (Math.abs(slope) < 1e-9) {
        if (Math.abs(offset) > half) to = from
        continue
      }
      const ends = [(-half - offset) / slope, (half - offset) / slope]
      from = Math.max(from, Math.min(...ends))
      to = Math.min(to, Math.max(...ends))
    }
    // Matrices leave a rounding error on borders that fall on a pixel's middle.
    const [start, end] = [from, to].map(x => Math.ceil(x - 0.5 - 1e-6)) as [number, number]
    if (start < end) callback(y, start, end)
  }
  return true
}

const cornersOf = ({ width, height, matrix }: TransformedRect): [Place, Place, Place, Place] => {
  const corner = (x: number, y: number): Place => ({
    x: matrix.a * x + matrix.c * y + matrix.tx,
    y: matrix.b * x + matrix.d * y + matrix.ty,
  })
  const [x, y] = [width / 2, height / 2]
  return [corner(-x, -y), corner(x, -y), corner(-x, y), corner(x, y)]
}

export function fillRect(rect: TransformedRect, context: CanvasRenderingContext2D): void {
  forEachRow(rect, (y, start, end) => context.fillRect(start, y, end - start, 1))
}

/** Draws the outline with a round tip. */
export function outlineRect(
  rect: TransformedRect,
  thickness: number,
  context: CanvasRenderingContext2D,
): void {
  const stamp = brushStamp(context, thickness)
  const [topLeft, topRight, bottomLeft, bottomRight] = cornersOf(rect)
  forEachLinePoint(topLeft, topRight, stamp)
  forEachLinePoint(topLeft, bottomLeft, stamp)
  forEachLinePoint(bottomRight, topRight, stamp)
  forEachLinePoint(bottomRight, bottomLeft, stamp)
}
