interface Point {
  x: number
  y: number
}

/** Where the handle stands in the dial's square, whose origin is at the upper left: 0 points right, 90 up. */
export function handleAt(direction: number, radius: number): Point {
  const angle = (direction * Math.PI) / 180
  return { x: radius + radius * Math.cos(angle), y: radius - radius * Math.sin(angle) }
}

/** Outline of the sector between 0 and the direction. */
export function gaugePath(direction: number, radius: number): string {
  const { x, y } = handleAt(direction, radius)
  const side = 2 * radius
  const sweep = direction < 0 ? 0 : 1
  return `M${side} ${radius}L${radius} ${radius}L${x} ${y}A${radius} ${radius} 0 0 ${sweep} ${side} ${radius}Z`
}

/** Grows while the pointer goes counter-clockwise round the centre. */
export function pointerAngle(pointer: Point, centre: Point): number {
  return 90 - (Math.atan2(pointer.y - centre.y, pointer.x - centre.x) * 180) / Math.PI
}

/** Degrees from one pointer angle to the next by the shorter way, so that several turns add up. */
export function turnBetween(from: number, to: number): number {
  const turn = to - from
  return turn - 360 * Math.round(turn / 360)
}
