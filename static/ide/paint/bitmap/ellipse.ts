import { brushStamp } from './brush-mark'
import { forEachLinePoint } from './line-points'
import type { Place } from './rectangle'

export interface Ellipse {
  /** The middle, on the board. */
  position: Place
  radiusX: number
  radiusY: number
  /** Only its turning, scaling and skewing count. */
  matrix: paper.Matrix
  isFilled: boolean
  thickness: number
}

/** Draws in the context's fill colour. Answers false when there is nothing to draw. */
export function drawEllipse(ellipse: Ellipse, context: CanvasRenderingContext2D): boolean {
  const { position, radiusX, radiusY, matrix, isFilled, thickness } = ellipse
  if (!matrix.isInvertible() || !radiusX || !radiusY) return false
  const { a, b, c, d } = matrix.inverted()
  // On the board the ellipse is where A·dx² + B·dx·dy + C·dy² = 1.
  const A = a ** 2 / radiusX ** 2 + b ** 2 / radiusY ** 2
  const B = (2 * a * c) / radiusX ** 2 + (2 * b * d) / radiusY ** 2
  const C = c ** 2 / radiusX ** 2 + d ** 2 / radiusY ** 2
  const halfWidth = Math.sqrt((-4 * C) / (B ** 2 - 4 * A * C))
  const halfHeight = 1 / Math.sqrt(C)
  const slope = B / (2 * C)

  /** Both ends of the column at this distance from the middle. */
  const columnAt = (dx: number): [top: number, bottom: number] => {
    const middle = position.y - slope * dx
    const half = halfHeight * Math.sqrt(Math.max(0, 1 - (dx / halfWidth) ** 2))
    return [middle - half, middle + half]
  }
  if (isFilled) {
    for (let x = Math.ceil(position.x - halfWidth - 0.5); x + 0.5 < position.x + halfWidth; x++) {
      const [top, bottom] = columnAt(x + 0.5 - position.x).map(y => Math.ceil(y - 0.5)) as [number, number]
      context.fillRect(x, top, 1, bottom - top)
    }
    return true
  }
  const stamp = brushStamp(context, thickness)
  const steps = Math.ceil(2 * halfWidth)
  let last: [Place, Place] | undefined
  for (let step = 0; step <= steps; step++) {
    const dx = halfWidth * ((2 * step) / steps - 1)
    const ends = columnAt(dx).map(y => ({ x: position.x + dx, y })) as [Place, Place]
    // Near both sides the curve rises by many pixels from one column to the next.
    for (const [index, end] of ends.entries()) forEachLinePoint(last?.[index] ?? end, end, stamp)
    last = ends
  }
  return true
}
