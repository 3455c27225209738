/** A convex polygon around a picture's opaque pixels, in stage units from its top-left corner: x, y, x, y … */
export type Hull = readonly number[]

/** Above 0 when b lies right of the way down from a to c, below 0 when it lies left. */
const cross = (ax: number, ay: number, bx: number, by: number, cx: number, cy: number): number =>
  (bx - ax) * (cy - ay) - (by - ay) * (cx - ax)

/** Appends a point and drops those before it that would dent the chain; `side` is 1 on the right, -1 on the left. */
function append(chain: number[], x: number, y: number, side: number): void {
  while (chain.length >= 4) {
    const end = chain.length
    const bend = cross(chain[end - 4]!, chain[end - 3]!, chain[end - 2]!, chain[end - 1]!, x, y)
    if (side * bend > 0) break
    chain.length -= 2
  }
  chain.push(x, y)
}

/**
 * The hull of whole pixels of a picture of that size, from the outermost opaque one of each row;
 * empty when nothing is opaque.
 */
export function hullOf(
  width: number,
  height: number,
  isOpaque: (column: number, row: number) => boolean,
): Hull {
  const columns = Math.ceil(width)
  const rows = Math.ceil(height)
  const left: number[] = []
  const right: number[] = []
  // The row above reaches down to the same line as this one begins on.
  let aboveLeft = Number.POSITIVE_INFINITY
  let aboveRight = Number.NEGATIVE_INFINITY
  for (let row = 0; row <= rows; row++) {
    let first = Number.POSITIVE_INFINITY
    let last = Number.NEGATIVE_INFINITY
    if (row < rows) {
      let column = 0
      while (column < columns && !isOpaque(column, row)) column++
      if (column < columns) {
        first = column
        column = columns - 1
        while (!isOpaque(column, row)) column--
        last = Math.min(column + 1, width)
      }
    }
    const y = Math.min(row, height)
    if (Math.min(first, aboveLeft) < Number.POSITIVE_INFINITY) {
      append(left, Math.min(first, aboveLeft), y, -1)
      append(right, Math.max(last, aboveRight), y, 1)
    }
    aboveLeft = first
    aboveRight = last
  }
  for (let index = right.length - 2; index >= 0; index -= 2) left.push(right[index]!, right[index + 1]!)
  return left
}
