import paper from 'paper/dist/paper-core'
import { cutOut } from '../bitmap/cut-out'
import { putDown } from '../bitmap/floating-pictures'
import { getHitBounds } from '../bitmap/painted-area'
import { getRaster } from '../board-layers'
import { select, selectedItems } from '../selection'
import type { PaintTool, Studio } from '../studio'
import { showFrame } from './marks'
import { type Gesture, handleGesture, moving, showSelectionBox } from './selection-handles'

/** Cuts out what is painted within a frame. It floats, to be moved, scaled and turned, until something else is pressed. */
export function bitSelectTool(studio: Studio): PaintTool {
  let gesture: Gesture | undefined
  let from: paper.Point | undefined
  let moved = false

  return {
    down({ point }) {
      moved = false
      const isInside = selectedItems().some(item => item.contains(point))
      gesture = handleGesture(point) ?? (isInside ? moving(point) : undefined)
      if (gesture) return
      putDown()
      from = point
      studio.setSelectedItems()
    },
    drag({ point }) {
      if (gesture) {
        gesture(point)
        moved = true
        showSelectionBox()
      } else if (from) showFrame(new paper.Rectangle(from, point))
    },
    up({ point }) {
      if (from) select(cutPainted(new paper.Rectangle(from, point)))
      from = undefined
      gesture = undefined
      studio.setSelectedItems()
      // It may have been deleted while it was held.
      if (moved && selectedItems().length) studio.onUpdateImage()
    },
    redraw: showSelectionBox,
    end: putDown,
  }
}

/** The painted part of a frame; none when there is nothing in it. */
function cutPainted(frame: paper.Rectangle): paper.Raster[] {
  const board = getRaster()
  const corner = paper.Point.max(frame.topLeft.floor(), new paper.Point(0, 0))
  const end = paper.Point.min(frame.bottomRight.ceil(), new paper.Point(board.width, board.height))
  const area = new paper.Rectangle(corner, end)
  if (corner.x >= end.x || corner.y >= end.y) return []
  const { x, y, width, height } = getHitBounds(board.getImageData(area))
  return width ? [cutOut({ x: area.x + x, y: area.y + y, width, height })] : []
}
