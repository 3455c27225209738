import paper from 'paper/dist/paper-core'
import { getGuideLayer } from '../board-layers'
import { reach } from '../selection'
import { followChanges } from '../undo'

/** The look of what a tool draws over the drawing. Lines are one pixel wide at every zoom. */
export const markStyle = { strokeColor: '#4c7dff', strokeWidth: 1, strokeScaling: false }

/** Replaces all marks. Items join the painting layer when they are made, so make them with `insert: false`. */
export function showMarks(marks: paper.Item[]): void {
  const layer = getGuideLayer()
  layer.removeChildren()
  layer.addChildren(marks)
  // The library would remember all marks until the next undo step.
  followChanges()
}

export const near = (one: paper.Point, other: paper.Point): boolean => one.getDistance(other) <= reach()

/** The frame that is drawn around what shall be selected. */
export function showFrame(rectangle: paper.Rectangle): void {
  showMarks([new paper.Path.Rectangle({ rectangle, ...markStyle, dashArray: [4, 4], insert: false })])
}
