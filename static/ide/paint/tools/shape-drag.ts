import paper from 'paper/dist/paper-core'
import { select } from '../selection'
import { inkColor, type PaintTool, type Studio } from '../studio'

type Draw = (from: paper.Point, to: paper.Point, settings: Studio['settings']) => paper.Path

/** Draws a shape from one corner to the other. With Shift, `even` moves the second corner. */
export function shapeDrag(
  studio: Studio,
  draw: Draw,
  even: (way: paper.Point) => paper.Point = evenSides,
): PaintTool {
  let from: paper.Point
  let shape: paper.Path | undefined
  return {
    cursor: 'crosshair',
    down({ point }) {
      from = point
      select([])
      studio.setSelectedItems()
    },
    drag({ point, shiftKey }) {
      shape?.remove()
      const way = point.subtract(from)
      const { settings } = studio
      const strokeColor = settings.strokeColor ?? (settings.fillColor ? null : inkColor)
      shape = draw(from, from.add(shiftKey ? even(way) : way), { ...settings, strokeColor })
    },
    up() {
      if (!shape) return
      shape = undefined
      studio.onUpdateImage()
    },
    end() {
      shape?.remove()
    },
  }
}

/** The way to the opposite corner of a square. */
export function evenSides({ x, y }: paper.Point): paper.Point {
  const side = Math.max(Math.abs(x), Math.abs(y))
  return new paper.Point(Math.sign(x) * side, Math.sign(y) * side)
}
