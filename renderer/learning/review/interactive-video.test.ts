/*
 * Checks how a pause time is read as seconds, and when a look at the video calls for the exercise
 * or ends a slice.
 */
import { expect, test } from 'vitest'
import { type InteractiveVideo, look, pauseSecond } from './interactive-video'

test.each([
  [45, 45],
  ['45', 45],
  ['0:45', 45],
  ['1:30', 90],
  ['', Number.NaN],
  [undefined, Number.NaN],
])('the pause time %o is second %d', (time, second) => {
  expect(pauseSecond(time)).toBe(second)
})

test('a slice ends when its stop lies between two looks, however far apart they are', () => {
  const video: InteractiveVideo = { pausePoint: 6, slice: { stop: 5, end: 8 }, seen: 2 }
  // Order counts, as `look` stores each second in `seen`: the second call compares 9 with 4.9, not
  // with 2, and finds the stop at 5 in between.
  expect([look(video, 4.9), look(video, 9)]).toEqual([undefined, 'sliceEnd'])
  // Beyond its stop by a jump of the exercise's own, it goes on.
  expect(look({ pausePoint: 6, slice: { stop: 5, end: 8 }, seen: 7 }, 7.1)).toBeUndefined()
  expect(look({ pausePoint: 6, seen: 8 }, 8.1)).toBe('exercise')
  expect(look({ pausePoint: Number.NaN, seen: 8 }, 8.1)).toBeUndefined()
})
