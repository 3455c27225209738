import paper from 'paper/dist/paper-core'
import { boundsOf, reach, selectedItems } from '../selection'
import { markStyle, near, showMarks } from './marks'

/** What a pressed pointer does until it is let go. */
export type Gesture = (point: paper.Point) => void

/** Where the handles are: -1, 0 and 1 stand for one side, the middle and the other side. */
const sides = [-1, 0, 1]
const handles = sides.flatMap(x => sides.map(y => ({ x, y }))).filter(({ x, y }) => x || y)

const placeOf = (box: paper.Rectangle, { x, y }: { x: number; y: number }): paper.Point =>
  box.center.add([(box.width * x) / 2, (box.height * y) / 2])

/** Over the selection, or where the view has room for it. */
function turningHandle(box: paper.Rectangle): paper.Point {
  const distance = 3 * reach()
  const { top, bottom } = paper.view.bounds
  const heights = [box.top - distance, box.bottom + distance, box.top + distance]
  const seen = heights.find(height => height > top + reach() && height < bottom - reach())
  return new paper.Point(box.center.x, seen ?? box.center.y)
}

/** The frame around the selection, with the handles that scale and turn it. */
export function showSelectionBox(): void {
  const box = boundsOf(selectedItems())
  showMarks(box ? selectionMarks(box) : [])
}

function selectionMarks(box: paper.Rectangle): paper.Item[] {
  const size = reach()
  const turning = turningHandle(box)
  const style = { ...markStyle, fillColor: '#fff', insert: false }
  return [
    new paper.Path.Rectangle({ rectangle: box, ...markStyle, insert: false }),
    new paper.Path.Line({
      from: [box.center.x, turning.y < box.center.y ? box.top : box.bottom],
      to: turning,
      ...markStyle,
      insert: false,
    }),
    ...handles.map(
      handle =>
        new paper.Path.Rectangle({
          point: placeOf(box, handle).subtract(size / 2),
          size: [size, size],
          ...style,
        }),
    ),
    new paper.Path.Circle({ center: turning, radius: size / 2, ...style }),
  ]
}

export function moving(start: paper.Point): Gesture {
  const items = selectedItems()
  let last = start
  return point => {
    for (const item of items) item.translate(point.subtract(last))
    last = point
  }
}

/** What a press on one of the handles begins. */
export function handleGesture(point: paper.Point): Gesture | undefined {
  const items = selectedItems()
  const box = boundsOf(items)
  if (!box) return undefined
  if (near(turningHandle(box), point)) return turning(items, box.center, point)
  // Of something small the middle stays free, to move it by.
  const handle = handles.find(candidate => {
    const place = placeOf(box, candidate)
    return near(place, point) && point.getDistance(place) < point.getDistance(box.center)
  })
  return handle && scaling(items, box, handle)
}

function turning(items: paper.Item[], center: paper.Point, start: paper.Point): Gesture {
  let last = start.subtract(center).angle
  return point => {
    const { angle } = point.subtract(center)
    for (const item of items) item.rotate(angle - last, center)
    last = angle
  }
}

function scaling(items: paper.Item[], box: paper.Rectangle, handle: { x: number; y: number }): Gesture {
  const fixed = placeOf(box, { x: -handle.x, y: -handle.y })
  const start = placeOf(box, handle).subtract(fixed)
  let [lastX, lastY] = [1, 1]
  /** A side never gets shorter than one unit, and one without any length keeps none. */
  const factor = (length: number, startLength: number) =>
    startLength ? Math.max(length / startLength, 1 / Math.abs(startLength)) : 1
  return point => {
    const now = point.subtract(fixed)
    // A corner keeps the proportions.
    const both = handle.x && handle.y ? factor(now.dot(start) / start.length, start.length) : undefined
    const x = both ?? factor(now.x, handle.x && start.x)
    const y = both ?? factor(now.y, handle.y && start.y)
    for (const item of items) item.scale(x / lastX, y / lastY, fixed)
    ;[lastX, lastY] = [x, y]
  }
}
