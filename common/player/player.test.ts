/*
 * Checks the arithmetic of seeking and volume with plain numbers, mostly at the edges where
 * results are clamped.
 */
import { expect, test } from 'vitest'
import { draggedSecond, percentOf, secondAt, stepBack, stepForward } from './seeking'
import { draggedLevel, louder, quieter } from './volume'

test('steps and drags stay between the start and the limit', () => {
  expect([stepBack(4), stepBack(25), stepForward(15, 20), stepForward(5, 20)]).toEqual([0, 15, 20, 15])
  const dragged = (distance: number, from = 30, limit = 100) => draggedSecond(from, distance, 300, limit)
  // On a width of 300, each 9 pixels are a second, rounded up: 3 gives 1, 9.3 gives 2, and -3
  // gives 0. A drag of 300 would be 34 seconds, and is cut to 10.
  expect([3, -3, 9.3, 300, -300].map(distance => dragged(distance))).toEqual([31, 30, 32, 40, 20])
  expect([dragged(300, 95), dragged(-300, 4), dragged(300, 30, 33)]).toEqual([100, 0, 33])
})

test('every second comes back from its place on the bar', () => {
  // Division may leave a result just below the whole second, which rounding down would turn into
  // the one before.
  for (const length of [20, 57, 3900])
    for (let second = 0; second <= length; second++)
      expect(secondAt(percentOf(second, length), length)).toBe(second)
  expect(percentOf(3, 0)).toBe(0)
})

test('the volume', () => {
  expect([louder(95), louder(50), quieter(5), quieter(50)]).toEqual([100, 60, 0, 40])
  expect([draggedLevel(50, -20, 100), draggedLevel(50, 200, 100), draggedLevel(90, -50, 100)]).toEqual([
    70, 0, 100,
  ])
})
