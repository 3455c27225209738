/*
 * Checks how a flat draw list, divided into consecutive groups, keeps its order while ids are
 * added, moved, removed and reordered. Every test builds the same fresh stage of six ids, changes
 * it and compares the whole list, so damage to neighbouring groups shows too.
 */
import { expect, test } from 'vitest'
import { addToGroup, makeLayers, moveInGroup, removeFromGroup, reorder, runOf } from './layers'

const [backdrop, a, b, c, subtitle, grid] = [1, 2, 3, 4, 5, 6] as const

function makeStage() {
  // The groups are named from back to front, and the ids are added out of that order on purpose:
  // the list must still come out as 1 to 6.
  const layers = makeLayers(['background', 'sprite', 'subtitle', 'grid'])
  addToGroup(layers, grid, 'grid')
  addToGroup(layers, a, 'sprite')
  addToGroup(layers, backdrop, 'background')
  addToGroup(layers, subtitle, 'subtitle')
  addToGroup(layers, b, 'sprite')
  addToGroup(layers, c, 'sprite')
  return layers
}

// Indices count from the start of the whole list, where the backdrop holds 0. An absolute order
// counts likewise, but the minimum counts from the group's start: 1 keeps c at index 2.
test.for<
  [
    name: string,
    move: [id: number, order: number, relative?: boolean, minimum?: number],
    order: number[],
    index: number,
  ]
>([
  ['to the front', [a, Number.POSITIVE_INFINITY], [b, c, a], 3],
  ['to the back', [c, Number.NEGATIVE_INFINITY], [c, a, b], 1],
  ['forward, at most to the front', [b, 5, true], [a, c, b], 3],
  ['backward by one', [c, -1, true], [a, c, b], 2],
  ['nowhere', [b, 0, true], [a, b, c], 2],
  ['to the place of one further back', [c, 1], [c, a, b], 1],
  ['to the place of one further in front', [a, 3], [b, c, a], 3],
  ['not below the minimum', [c, Number.NEGATIVE_INFINITY, false, 1], [a, c, b], 2],
])('a sprite moves %s', ([, [id, order, relative, minimum], expected, index]) => {
  const layers = makeStage()
  expect(moveInGroup(layers, id, 'sprite', order, relative, minimum)).toBe(index)
  expect(layers.drawList).toEqual([backdrop, ...expected, subtitle, grid])
  expect(layers.drawList[index]).toBe(id)
})

test('the last group ends with the list', () => {
  const layers = makeStage()
  addToGroup(layers, 7, 'grid')
  expect(moveInGroup(layers, grid, 'grid', Number.POSITIVE_INFINITY)).toBe(6)
  expect(moveInGroup(layers, a, 'grid', 1)).toBeNull()
})

test('only what stands in the group is removed from it', () => {
  const layers = makeStage()
  expect(removeFromGroup(layers, grid, 'sprite')).toBe(false)
  expect(removeFromGroup(layers, a, 'sprite')).toBe(true)
  expect(layers.drawList).toEqual([backdrop, b, c, subtitle, grid])
  // With one sprite gone the subtitle's run shifts from [4, 5] to [3, 4]; the end is exclusive.
  expect(runOf(layers, 'subtitle')).toEqual([3, 4])
})

test('an order that lacks a sprite or names a gone one loses and doubles none', () => {
  const layers = makeStage()
  reorder(layers, [c, 99, a], runOf(layers, 'sprite'))
  expect(layers.drawList).toEqual([backdrop, c, a, b, subtitle, grid])
})
