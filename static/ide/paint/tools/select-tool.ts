/*
 * Selects and transforms whole top-level items. A press tries the handles of the selection box,
 * then the item under it, and on empty ground opens a frame. Drags go either to the gesture or to
 * the frame, and the release selects what the frame touches or reports the change.
 */
import paper from 'paper/dist/paper-core'
import { getPaintingLayer } from '../board-layers'
import { itemAt, rootOf, select, selectedItems } from '../selection'
import type { PaintTool, Studio } from '../studio'
import { showFrame } from './marks'
import { type Gesture, handleGesture, moving, showSelectionBox } from './selection-handles'

/** Everything that a frame touches. */
function itemsIn(frame: paper.Rectangle): paper.Item[] {
  const outline = new paper.Path.Rectangle({ rectangle: frame, insert: false })
  const touches = (item: paper.Item): boolean => {
    // A cheap test that spares the exact ones below for whatever lies far away.
    if (!frame.intersects(item.strokeBounds)) return false
    if (item instanceof paper.Group) return item.children.some(touches)
    // Items that are not paths, such as texts, count by their bounds alone.
    if (!(item instanceof paper.PathItem) || frame.contains(item.bounds)) return true
    // A frame wholly inside a filled shape crosses no outline, so its centre decides.
    return item.intersects(outline) || (!!item.fillColor && item.contains(frame.center))
  }
  return getPaintingLayer().children.filter(touches)
}

/** Selects items, whole groups, or all that a frame touches; moves, scales and turns them. */
export function selectTool(studio: Studio): PaintTool {
  let gesture: Gesture | undefined
  let frame: { from: paper.Point; kept: paper.Item[] } | undefined
  let moved = false

  function press(point: paper.Point, adds: boolean): Gesture | undefined {
    const pressed = itemAt(point)
    if (!pressed) {
      // With Shift, the frame adds to what was selected before.
      frame = { from: point, kept: adds ? selectedItems() : [] }
      select(frame.kept)
      return undefined
    }
    const item = rootOf(pressed)
    if (adds) item.selected = !item.selected
    else if (!item.selected) select([item])
    // A Shift press that has just deselected the item starts no move.
    return item.selected ? moving(point) : undefined
  }

  return {
    down({ point, shiftKey }) {
      moved = false
      gesture = handleGesture(point) ?? press(point, shiftKey)
      studio.setSelectedItems()
    },
    drag({ point }) {
      if (gesture) {
        gesture(point)
        moved = true
        showSelectionBox()
      } else if (frame) {
        showFrame(new paper.Rectangle(frame.from, point))
      }
    },
    up({ point }) {
      // A press without any way is no frame, and leaves the selection as the press set it.
      if (frame && !frame.from.equals(point))
        select([...frame.kept, ...itemsIn(new paper.Rectangle(frame.from, point))])
      frame = undefined
      gesture = undefined
      studio.setSelectedItems()
      // It may have been deleted while it was held.
      if (moved && selectedItems().length) studio.onUpdateImage()
    },
    redraw: showSelectionBox,
  }
}
