export interface Area {
  left: number
  top: number
  right: number
  bottom: number
}

const step = 20

const overlap = (one: Area, other: Area) =>
  Math.max(0, Math.min(one.right, other.right) - Math.max(one.left, other.left)) *
  Math.max(0, Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top))

/**
 * Where something of this size covers nothing, or as little as possible: as near as can be to the upper left corner.
 * @param view it has to stay inside
 */
export function freePlace(
  view: Area,
  taken: readonly Area[],
  width: number,
  height: number,
): { x: number; y: number; covered: number } {
  let best = { x: view.left, y: view.top, covered: Number.POSITIVE_INFINITY }
  const ends = [Math.max(view.left, view.right - width), Math.max(view.top, view.bottom - height)] as const
  for (let x = view.left; x <= ends[0]; x += step)
    for (let y = view.top; y <= ends[1]; y += step) {
      const place = { left: x, top: y, right: x + width, bottom: y + height }
      const covered = taken.reduce((sum, other) => sum + overlap(place, other), 0)
      const isNearer = x + y < best.x + best.y
      if (covered < best.covered || (covered === best.covered && isNearer)) best = { x, y, covered }
    }
  return best
}
