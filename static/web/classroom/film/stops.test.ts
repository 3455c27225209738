/*
 * Checks that sorting the stops converts and orders the caller's own list, and that the lookup
 * picks the first stop not done yet that lies strictly before a position.
 */
import { expect, test } from 'vitest'
import type { PausePoint } from '#common/school/lesson'
import { reachedStop, sortStops } from './stops'

test('pause points come in the order of their times, converted in the list itself', () => {
  const pauses: PausePoint[] = [
    { pause_time: '01:30', question_id: 1 },
    { pause_time: '9' },
    { pause_time: 90, question_id: 2 },
  ]
  // The return value is dropped on purpose: '01:30' becomes 1 * 60 + 30 = 90 in place, while '9'
  // has no colon and stays a string.
  sortStops(pauses)
  expect(pauses).toEqual([
    { pause_time: '9' },
    { pause_time: 90, question_id: 1 },
    { pause_time: 90, question_id: 2 },
  ])
})

test.each<[string, PausePoint[], number, number | undefined, number]>([
  ['before the stop', [{ pause_time: 90 }], 90, undefined, 0],
  ['past the stop', [{ pause_time: '90' }], 90.2, 0, 0],
  ['past two at one time', [{ pause_time: 90 }, { pause_time: 90 }], 91, 0, 0],
  ['the first of them done', [{ pause_time: 90, flag: true }, { pause_time: 90 }], 91, 1, 90],
  ['all done', [{ pause_time: 3, flag: true }], 9, undefined, 0],
])('%s', (_name, pauses, position, index, previous) => {
  // Comparing with the row's own point shows which of two stops at 90 was picked.
  const expected = index === undefined ? undefined : { point: pauses[index], previous }
  expect(reachedStop(pauses, position)).toEqual(expected)
})
