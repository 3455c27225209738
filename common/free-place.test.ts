/*
 * Pins where `freePlace` puts a 200 by 100 box in a 400 by 400 view.
 */
import { expect, test } from 'vitest'
import { freePlace } from './free-place'

const area = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})

// In the last row the box at y 350 still covers 60 of its 100 in height whatever its x, so the
// leftmost place wins.
test.for([
  ['nothing there', [], [100, 50]],
  ['beside what is there', [area(100, 50, 200, 400)], [300, 50]],
  ['below it where that is nearer', [area(100, 50, 300, 100)], [100, 150]],
  ['where least is covered, if there is no room', [area(100, 50, 400, 360)], [100, 350]],
] as const)('%s', ([, taken, [x, y]]) => {
  expect(freePlace(area(100, 50, 400, 400), taken, 200, 100)).toMatchObject({ x, y })
})
