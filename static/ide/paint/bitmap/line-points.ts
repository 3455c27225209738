import type { Place } from './rectangle'

/** Calls back with each pixel of the line between two points, both ends included. */
export function forEachLinePoint(from: Place, to: Place, callback: (x: number, y: number) => void): void {
  const [startX, startY] = [Math.trunc(from.x), Math.trunc(from.y)]
  const dx = Math.trunc(to.x) - startX
  const dy = Math.trunc(to.y) - startY
  const steps = Math.max(Math.abs(dx), Math.abs(dy), 1)
  for (let step = 0; step <= steps; step++)
    callback(Math.round(startX + (dx * step) / steps), Math.round(startY + (dy * step) / steps))
}
