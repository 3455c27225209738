/*
 * Changes how the selected items are nested and stacked in the painting layer. The selection is
 * filtered from the layer's children, so it runs from the lowest item to the topmost, and the
 * steps here rely on that order.
 */
import paper from 'paper/dist/paper-core'
import { getPaintingLayer } from './board-layers'
import { select, selectedItems } from './selection'

/** Puts the selected items into one group, where the topmost of them lies. */
export function groupSelection(): void {
  const items = selectedItems()
  if (items.length < 2) return
  const group = new paper.Group({ insert: false })
  group.insertAbove(items.at(-1)!)
  group.addChildren(items)
  select([group])
}

/** Takes a group apart; its members stay where they lie. */
export function dissolve(group: paper.Item): paper.Item[] {
  const members = [...group.children]
  // Goes in at the group's own index while the group still has a parent, so the members keep its
  // place in the stack.
  group.parent!.insertChildren(group.index, members)
  group.remove()
  return members
}

/**
 * A clipped group stays whole: taken apart, its mask would no longer cut the other members.
 */
const isGroup = (item: paper.Item): boolean => item instanceof paper.Group && !item.clipped

export const canUngroup = (): boolean => selectedItems().some(isGroup)

export function ungroupSelection(): void {
  select(selectedItems().flatMap(item => (isGroup(item) ? dissolve(item) : [item])))
}

export type Order = 'backward' | 'forward' | 'back' | 'front'

/** Moves the selected items among the others. */
export function orderSelection(order: Order): void {
  const items = selectedItems()
  const { children } = getPaintingLayer()
  // Whichever item moves last ends up outermost, so the direction of each loop keeps the items'
  // order among themselves.
  if (order === 'front') for (const item of items) item.bringToFront()
  else if (order === 'back') for (const item of items.toReversed()) item.sendToBack()
  else if (order === 'forward') {
    const above = children[items.at(-1)!.index + 1]
    if (above) for (const item of items.toReversed()) item.insertAbove(above)
  } else {
    // With the lowest item at index 0 there is no neighbour below, and nothing moves.
    const below = children[items[0]!.index - 1]
    if (below) for (const item of items) item.insertBelow(below)
  }
}
