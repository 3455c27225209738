import type { BoardShapes, Curve, Point } from '#common/school/slide-board'

export type DraggedShape = 'mergeRound' | 'mergeRect' | 'mergeArrow'

/** What comes of a drag from one point to another. */
export const shapes: {
  [Method in DraggedShape]: (from: Point, to: Point, size: number) => BoardShapes[Method]
} = {
  /** Its middle is that of the drag, its radii are the drag's whole width and height. */
  mergeRound: (from, to) => ({
    left: (from.x + to.x) / 2,
    top: (from.y + to.y) / 2,
    h_radius: Math.abs(to.x - from.x),
    v_radius: Math.abs(to.y - from.y),
    sAngle: 0,
    eAngle: 0,
    angle: 2 * Math.PI,
  }),
  mergeRect: (from, to) => ({
    left: Math.min(from.x, to.x),
    top: Math.min(from.y, to.y),
    w: Math.abs(to.x - from.x),
    h: Math.abs(to.y - from.y),
  }),
  mergeArrow(from, { x, y }, size) {
    const back = Math.floor((Math.atan2(from.y - y, from.x - x) * 180) / Math.PI)
    const barb = (turn: number): Point => {
      const angle = ((back + turn) * Math.PI) / 180
      return { x: x + 3 * size * Math.cos(angle), y: y + 3 * size * Math.sin(angle) }
    }
    const [first, second] = [barb(45), barb(-45)]
    return { x, y, x1: first.x, y1: first.y, x2: second.x, y2: second.y, x3: from.x, y3: from.y }
  },
}

/** The pen's next piece, once there are enough points: around the last but one, halfway to the newest. */
export function nextCurve(points: Point[], begin_point: Point): Curve | undefined {
  const [controlPoint, last] = points.slice(-2)
  if (points.length < 4 || !controlPoint || !last) return
  const endPoint = { x: (controlPoint.x + last.x) / 2, y: (controlPoint.y + last.y) / 2 }
  return { begin_point, controlPoint, endPoint }
}
