interface Point {
  x: number
  y: number
}

type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>

const outside = (value: number, from: number, to: number) => Math.max(from - value, 0, value - to)

export function isInside({ x, y }: Point, { left, right, top, bottom }: Box): boolean {
  return outside(x, left, right) + outside(y, top, bottom) === 0
}

/** Place of the tile under the pointer, or of the nearest one: in the nearest row first, then within that row. */
export function placeUnder({ x, y }: Point, tiles: Box[]): number {
  const distances = tiles.map(({ left, right, top, bottom }) => ({
    across: outside(x, left, right),
    down: outside(y, top, bottom),
  }))
  return distances.reduce((best, tile, place) => {
    const { down, across } = distances[best]!
    return tile.down < down || (tile.down === down && tile.across < across) ? place : best
  }, 0)
}

/** The places 0 to `count` - 1 in the order in which they show while the item at `from` would land at `to`. */
export function arrange(count: number, from: number, to: number): number[] {
  const places = Array.from({ length: count }, (_, place) => place)
  places.splice(to, 0, ...places.splice(from, 1))
  return places
}
