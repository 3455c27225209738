/*
 * Checks the placing of a box by plain numbers, without any layout by the browser.
 */
import { expect, test } from 'vitest'
import { placeBeside, type Side } from './place-beside'

const page = { width: 800, height: 600 }
const anchor = (left: number, top: number, size = 40) =>
  ({ left, top, right: left + size, bottom: top + size, width: size, height: size }) as DOMRect

// In the second row, below would start at 608 and leave the page of 600, so the box goes above:
// 560 - 8 - 50 = 502. In the fourth, centring gives -30, which is raised to 0.
test.for<[string, DOMRect, Side, number, number]>([
  ['below, centred', anchor(300, 200), 'bottom', 270, 248],
  ['above, since below there is no room', anchor(300, 560), 'bottom', 270, 502],
  ['at the right, since the left is too narrow', anchor(20, 200), 'left', 68, 195],
  ['pushed into the window', anchor(0, 200), 'top', 0, 142],
  ['from a point to its lower right', anchor(300, 200, 0), 'bottom', 300, 208],
])('a box of 100 by 50 %s', ([, place, side, left, top]) => {
  expect(placeBeside(place, { width: 100, height: 50 }, side, page)).toEqual({ left, top })
})
