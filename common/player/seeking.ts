/** Positions of a video in seconds, and on its progress bar in percent of the length. */

const skip = 10

export function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most)
}

export function percentOf(second: number, length: number): number {
  return length ? (second / length) * 100 : 0
}

/** The whole second at a place of the progress bar. */
export function secondAt(percent: number, length: number): number {
  // A second that was turned into percent must come back as itself.
  return Math.floor((percent * length) / 100 + 1e-6)
}

export function stepBack(second: number): number {
  return Math.max(second - skip, 0)
}

/** @param limit the furthest second that the student may go to */
export function stepForward(second: number, limit: number): number {
  return Math.min(second + skip, limit)
}

/** Where a sideways drag over the picture leads: a second for each 3 % of the width, 10 at most. */
export function draggedSecond(from: number, distance: number, width: number, limit: number): number {
  const step = clamp(Math.ceil((distance / width) * (100 / 3)), -skip, skip)
  return clamp(from + step, 0, limit)
}
