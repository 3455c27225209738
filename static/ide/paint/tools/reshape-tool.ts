/*
 * Edits the points and curve handles of the selected paths. A press looks for a handle, then a
 * point, then an outline, and last for another item to select; what it finds becomes a function
 * that each drag feeds with the way since the last one. Which points are chosen is kept on the
 * segments themselves, so the functions for curving, sharpening and deleting work on the same
 * choice without knowing the tool.
 */
import paper from 'paper/dist/paper-core'
import { deleteSelection, itemAt, reach, select, selectedLeaves } from '../selection'
import type { PaintTool, Studio } from '../studio'
import { markStyle, near, showMarks } from './marks'

/** The selected paths, with the parts of those that have holes. */
const shownPaths = (): paper.Path[] =>
  selectedLeaves()
    .flatMap(item => (item instanceof paper.CompoundPath ? item.children : [item]))
    .filter(item => item instanceof paper.Path)

const selectedPoints = (): paper.Segment[] =>
  shownPaths().flatMap(path => path.segments.filter(segment => segment.selected))

function showPoints(): void {
  const size = reach()
  const marks = shownPaths().flatMap(path =>
    path.segments.flatMap(({ point, handleIn, handleOut, selected }) => {
      // Only selected points show their handles, and one of zero length would lie hidden under its
      // point.
      const ends = selected ? [handleIn, handleOut].filter(handle => !handle.isZero()) : []
      const style = { ...markStyle, insert: false }
      return [
        ...ends.flatMap(end => [
          new paper.Path.Line({ from: point, to: point.add(end), ...style }),
          new paper.Path.Circle({ center: point.add(end), radius: size / 3, fillColor: '#ffd34e', ...style }),
        ]),
        new paper.Path.Circle({
          center: point,
          radius: size / 2,
          fillColor: selected ? markStyle.strokeColor : '#fff',
          ...style,
        }),
      ]
    }),
  )
  showMarks(marks)
}

type Drag = (delta: paper.Point) => void

/** Drags one end of a point's curve. On a smooth point the other end stays in line with it. */
function handleDrag(point: paper.Point): Drag | undefined {
  for (const segment of selectedPoints())
    for (const side of ['handleOut', 'handleIn'] as const) {
      // A handle without length lies on its point, and would catch the press that is meant for the
      // point.
      if (segment[side].isZero() || !near(segment.point.add(segment[side]), point)) continue
      const other = side === 'handleIn' ? 'handleOut' : 'handleIn'
      // Settled at the press, so that a corner does not become smooth when its handles happen to
      // line up during the drag.
      const isSmooth = !segment[other].isZero() && segment[side].isCollinear(segment[other])
      return delta => {
        segment[side] = segment[side].add(delta)
        // The other handle turns to the opposite side but keeps its length: with this one at (3,
        // 4) and the other 10 long, the other becomes (-6, -8). A handle of zero length has no
        // direction to follow.
        if (isSmooth && !segment[side].isZero())
          segment[other] = segment[side].normalize(-segment[other].length)
      }
    }
}

/** The point of a shown path that is pressed, or a new one where its outline is pressed. */
function pointAt(point: paper.Point): { segment: paper.Segment; isNew: boolean } | undefined {
  const paths = shownPaths()
  // Points go before outlines, since a press on a point is near its outline too and would add a
  // second point there.
  const segment = paths.flatMap(path => path.segments).find(candidate => near(candidate.point, point))
  if (segment) return { segment, isNew: false }
  for (const path of paths) {
    const location = path.getNearestLocation(point)
    if (location && near(location.point, point)) return { segment: path.divideAt(location), isNew: true }
  }
}

/** Shows the points of the selected paths, to be dragged. */
export function reshapeTool(studio: Studio): PaintTool {
  let drag: Drag | undefined
  let last: paper.Point
  let changed = false

  function press(point: paper.Point, adds: boolean): Drag | undefined {
    const onHandle = handleDrag(point)
    if (onHandle) return onHandle
    const pressed = pointAt(point)
    if (!pressed) {
      const item = itemAt(point)
      select(item ? [item] : [])
      return undefined
    }
    const { segment, isNew } = pressed
    // A new point has already altered the path, so it is reported at the release even if nothing
    // is dragged.
    changed = isNew
    // A point that is selected already keeps the others, so that all of them can be dragged
    // together.
    if (!adds && !segment.selected) for (const other of selectedPoints()) other.selected = false
    // With Shift, a selected point is let go; without it, the pressed point ends up selected in
    // any case.
    segment.selected = !(adds && segment.selected)
    // Read after the choice is settled: the drag moves exactly these.
    const points = selectedPoints()
    return delta => {
      for (const moved of points) moved.point = moved.point.add(delta)
    }
  }

  return {
    down({ point, shiftKey }) {
      changed = false
      last = point
      drag = press(point, shiftKey)
      studio.setSelectedItems()
    },
    drag({ point }) {
      if (!drag) return
      drag(point.subtract(last))
      last = point
      changed = true
      showPoints()
    },
    up() {
      drag = undefined
      if (changed) studio.onUpdateImage()
    },
    redraw: showPoints,
    end() {
      for (const point of selectedPoints()) point.selected = false
    },
  }
}

/** The selected points, or all of the selected paths when there are none. */
const chosenPoints = (): paper.Segment[] => {
  const points = selectedPoints()
  return points.length ? points : shownPaths().flatMap(path => path.segments)
}

export function curvePoints(): void {
  for (const segment of chosenPoints()) segment.smooth()
}

export function sharpenPoints(): void {
  for (const segment of chosenPoints()) segment.clearHandles()
}

/** Removes the selected points, or without any the selected items. */
export function deletePoints(): boolean {
  const points = selectedPoints()
  if (!points.length) return deleteSelection()
  // Gathered before the points go, while each still knows its path.
  const paths = new Set(points.map(({ path }) => path))
  for (const point of points) point.remove()
  // A single point makes no line, so what is left of such a path goes too.
  for (const path of paths) if (path.segments.length < 2) path.remove()
  return true
}
