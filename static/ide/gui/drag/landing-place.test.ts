import { expect, test } from 'vitest'
import { arrange, placeUnder } from './landing-place'

/** Tiles of 100 by 100, 16 apart. */
const tileAt = (column: number, row: number) => {
  const [left, top] = [column * 116, row * 116]
  return { left, top, right: left + 100, bottom: top + 100 }
}
/** Two tiles stand in front of the list's own. */
const wrapped = [tileAt(2, 0), tileAt(3, 0), tileAt(0, 1), tileAt(1, 1)]
const row = [tileAt(0, 0), tileAt(1, 0), tileAt(2, 0)]

test.for([
  ['on a tile', wrapped, [400, 50], 1],
  ['in the next row', wrapped, [20, 150], 2],
  ['over the tiles in front', wrapped, [50, 50], 0],
  ['behind the last tile of a full row', wrapped, [480, 90], 1],
  ['far behind the last tile, below others', wrapped, [400, 125], 3],
  ['below all rows', wrapped, [130, 700], 3],
  ['beside a single row', row, [130, 130], 1],
  ['behind a single row', row, [900, 5], 2],
] as const)('a drop %s', ([, tiles, [x, y], place]) => {
  expect(placeUnder({ x, y }, [...tiles])).toBe(place)
})

test.for([
  [3, 0, [3, 0, 1, 2]],
  [0, 2, [1, 2, 0, 3]],
  [1, 1, [0, 1, 2, 3]],
] as const)('the tile at %i lands at %i', ([from, to, order]) => {
  expect(arrange(4, from, to)).toEqual(order)
})
