/*
 * Checks the rules of the microphone test with fixed numbers in place of chance and of a real
 * recording.
 */
import { expect, test } from 'vitest'
import { drawDigits, failedState, markDigits } from './microphone-rules'

test('four different digits from 1 to 8', () => {
  // 0 and 9 are out of range and the second 3 is a repeat, so seven numbers give four digits.
  const numbers = [0.05, 0.31, 0.95, 0.39, 0.55, 0.72, 0.21]
  expect(drawDigits(() => numbers.shift()!)).toEqual([3, 5, 7, 2])
})

test.for([
  ['3572', 'yyyy'],
  ['13572', 'yyyy'],
  // Only the first place of the first digit counts.
  ['33572', 'ynnn'],
  ['572', 'nyyy'],
  ['三五七二', 'nnnn'],
  ['', 'nnnn'],
])('3 5 7 2 read as "%s": %s', ([text, marks]) => {
  const marked = markDigits([3, 5, 7, 2], text!)
  expect(marked.map(right => (right ? 'y' : 'n')).join('')).toBe(marks)
})

// 0.15 itself is still too quiet, and a refusal ends the trying only at the third attempt.
test.for([
  [0.15, 1, false, 2],
  [0.16, 1, false, 4],
  [0.16, 3, false, 4],
  [0.16, 2, true, 4],
  [0.1, 3, true, 5],
] as const)('peak %f, attempt %i, refused %s: state %i', ([peak, attempts, refused, state]) => {
  expect(failedState({ peak, attempts, refused })).toBe(state)
})
