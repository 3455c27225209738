import { expect, test } from 'vitest'
import { placeOf, readPlaces } from './map-places'

const first = { x: 10, y: 20 }
const second = { x: 30, y: 40 }

test.for<[string, unknown, unknown[]]>([
  ['a list that counts from 1', JSON.stringify([null, first, second]), [first, second, undefined]],
  ['a record', JSON.stringify({ 1: first, 2: second }), [first, second, undefined]],
  [
    'nothing',
    undefined,
    [
      { x: 432, y: 600 },
      { x: 342, y: 570 },
      { x: 252, y: 538 },
    ],
  ],
  [
    'broken text',
    '[{',
    [
      { x: 432, y: 600 },
      { x: 342, y: 570 },
      { x: 252, y: 538 },
    ],
  ],
])('lessons stand where %s puts them', ([, text, places]) => {
  expect([1, 2, 3].map(number => placeOf(number, readPlaces(text)))).toEqual(places)
})
