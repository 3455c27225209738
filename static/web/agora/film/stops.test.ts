/*
 * Checks the pure functions that place a film's stops, all against one small list of stops at 45,
 * 60 and 130 seconds. The clock cases come first because reaching and restoring a stop both
 * compare whole seconds read back from the clock text. After them come stops met while playing,
 * the stop awaited after a reload, and the stretch that is replayed.
 */
import { expect, test } from 'vitest'
import { formatClock } from '../../shell/clock-text'
import { clockSeconds, isReached, restoredStop, sortStops, stretchStart } from './stops'

/**
 * Given out of order on purpose; the four times that cannot be read are dropped, so question 9
 * must never turn up below.
 */
const stops = sortStops([
  { pause_time: '02:10', question_id: 3 },
  { pause_time: '00:45', question_id: 1 },
  ...['soon', '', '-5', null].map(time => ({ pause_time: time!, question_id: 9 })),
  { pause_time: '01:00', question_id: 2 },
])

/** The questions that open while the video tells these positions. */
function asked(positions: number[]): number[] {
  // At most one stop opens per position, and the index never goes back. With 44, 130, 130.2, 130.4
  // the jump to 130 opens only question 1, and the next two positions open 2 and 3.
  let next = 0
  return positions.flatMap(position => (isReached(stops[next], position) ? stops[next++]!.question : []))
}

test('the clock counts begun seconds', () => {
  const texts = [0, 0.2, 59.2, 60, 89, 89.3, 90, 3725].map(formatClock)
  expect(texts).toEqual(['00:00', '00:01', '00:59', '01:00', '01:29', '01:30', '01:30', '01:02:05'])
  expect(['01:30', '01:02:05', '90', ''].map(clockSeconds)).toEqual([90, 3725, undefined, undefined])
})

test.each([
  ['each a little before its second', [44, 44.1, 59.9, 60, 129.3], [1, 2, 3]],
  ['a second is missed', [43.9, 47, 61, 62], [1, 2]],
  ['a long gap: one after the other', [44, 130, 130.2, 130.4], [1, 2, 3]],
  ['a stretch that is played again', [44.5, 30, 44.5, 50], [1]],
])('stops: %s', (_, positions, questions) => expect(asked(positions)).toEqual(questions))

// The further of the two times decides: at 20 with 70 already seen, question 2 at 60 counts as
// passed, so index 2 is awaited. An unknown question falls back to the first stop not before the
// place.
test.each([
  ['at the stop with its question open', 59.9, 59.9, 2, 1],
  ['behind the question', 70, 70, 2, 2],
  ['behind the question, back in an earlier stretch', 20, 70, 2, 2],
  ['a little before the question', 58.2, 58.2, 2, 1],
  ['before the first question', 12, 12, '', 0],
  ['a question that the video does not have', 50, 50, 8, 1],
  ['behind the last', 140, 140, 3, 3],
])('restored: %s', (_, currentTime, limitTime, questionId, next) =>
  expect(restoredStop(stops, { currentTime, limitTime }, questionId)).toBe(next),
)

test('stops can be given in seconds, too', () => {
  // Each index serves as question id, so the result shows which time went where; 12.5 is cut to
  // 12.
  const times = ['01:00', 90, '45', 12.5]
  expect(sortStops(times.map((pause_time, question_id) => ({ pause_time, question_id })))).toEqual([
    { second: 12, question: 3 },
    { second: 45, question: 2 },
    { second: 60, question: 0 },
    { second: 90, question: 1 },
  ])
})

test('the stretch before each stop', () => {
  expect([0, 1, 2].map(stop => stretchStart(stops, stop))).toEqual([0, 45, 60])
})
