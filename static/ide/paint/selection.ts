import paper from 'paper/dist/paper-core'
import { copiesOf, getPaintingLayer, pictureOf } from './board-layers'

/** Whole groups count as one item. */
export const selectedItems = (): paper.Item[] => getPaintingLayer().children.filter(item => item.selected)

/** The shapes, texts and pictures that an item consists of. */
export const leavesOf = (item: paper.Item): paper.Item[] =>
  item instanceof paper.Group ? item.children.flatMap(leavesOf) : [item]

export const selectedLeaves = (): paper.Item[] => selectedItems().flatMap(leavesOf)

export function select(items: paper.Item[]): void {
  paper.project.deselectAll()
  for (const item of items) item.selected = true
}

export function boundsOf(items: paper.Item[]): paper.Rectangle | undefined {
  return items
    .map(item => item.bounds)
    .reduce<paper.Rectangle | undefined>((all, bounds) => all?.unite(bounds) ?? bounds.clone(), undefined)
}

/** How far from a thing a press may be to reach it, and how large handles are, in screen pixels. */
const reachInPixels = 8

/** The same in board units. */
export const reach = (): number => reachInPixels / paper.view.zoom

/** A hole, or one of several outlines, belongs to the shape that it is a part of. */
export const shapeOf = (item: paper.Item): paper.Item =>
  item.parent instanceof paper.CompoundPath ? item.parent : item

/** The topmost item under a point, which may be a member of a group. */
export function itemAt(point: paper.Point, tolerance = reach()): paper.Item | undefined {
  const hit = getPaintingLayer().hitTest(point, { fill: true, stroke: true, tolerance })
  return hit && shapeOf(hit.item)
}

/** The item itself, or the outermost group that it is in. */
export function rootOf(item: paper.Item): paper.Item {
  const layer = getPaintingLayer()
  let root = item
  while (root.parent && root.parent !== layer) root = root.parent
  return root
}

export function deleteSelection(): boolean {
  const items = selectedItems()
  for (const item of items) item.remove()
  return items.length > 0
}

export function flipSelection(horizontally: boolean): void {
  const items = selectedItems()
  const center = boundsOf(items)?.center
  for (const item of items) item.scale(horizontally ? -1 : 1, horizontally ? 1 : -1, center)
}

const pasteStep = 16
let copied: paper.Item[] = []
let pasteOffset = 0

export const canPaste = (): boolean => copied.length > 0

export function copySelection(): void {
  copied = copiesOf(selectedItems())
  pasteOffset = 0
}

/** Each copy lies a little farther right and down than the one before. A bitmap takes them as one picture. */
export function pasteCopies(asPicture: boolean): void {
  pasteOffset += pasteStep
  let items = copiesOf(copied)
  if (asPicture && !(items.length === 1 && items[0] instanceof paper.Raster))
    items = [pictureOf(new paper.Group({ children: items, insert: false }))]
  getPaintingLayer().addChildren(items)
  for (const item of items) item.translate([pasteOffset, pasteOffset])
  select(items)
}

/** The next paste lies beside the original again. */
export function clearPasteOffset(): void {
  pasteOffset = 0
}
