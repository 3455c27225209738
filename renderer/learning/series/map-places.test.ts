/*
 * Checks where lesson buttons stand and how far a series map is enlarged to cover the page.
 */
import { expect, test } from 'vitest'
import { fitMap, placeOf, readPlaces } from './map-places'

const first = { x: 10, y: 20 }
const second = { x: 30, y: 40 }

// Lesson numbers are the keys, so a list needs a filler at index 0. Places of a series that lack
// lesson 3 leave it without one; the built-in places step in only when the text gives none at all.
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

// The larger ratio wins, so the map covers both sides: max(1280 / 570, 800 / 350) = 2.286 makes
// the last one 1303 wide. Its usual places count in a width of 1140, hence the scale 1303 / 1140 =
// 1.143.
test.for<[string, [number, number], boolean, number, number]>([
  ['a wide map with places of its own', [2000, 800], true, 2000, 1],
  ['a small map with places of its own', [640, 400], true, 1280, 2],
  ['a small map with the usual places', [570, 350], false, 1303, 1.143],
])(
  '%s fills the page, and its lessons stay on the way',
  ([, [naturalWidth, naturalHeight], own, width, scale]) => {
    const fit = fitMap({ naturalWidth, naturalHeight }, { clientWidth: 1280, clientHeight: 800 }, own)
    expect(fit.width).toBeCloseTo(width, 0)
    expect(fit.scale).toBeCloseTo(scale, 3)
  },
)
