/*
 * Checks the rules of the round table with plain numbers and lists, without a page or a mounted
 * component: who sits where, what the microphone button says, and when stars fly. The functions
 * keep no state, so the tests need no preparation.
 */
import { expect, test } from 'vitest'
import { microphoneOf, placeOf, seatsOf, starsFly } from './seats'

test('everybody sits where the list says, and an unknown id leaves its place empty', () => {
  const known = ['u-11', 'u-12', 'u-14', 'u-15', 'u-16', 'u-17', 'u-18']
  const seats = seatsOf([11, 12, 13, 14, 15, 16, 17, 18], id => known.find(member => member === id))
  expect(seats.map(({ index, member }) => `${index} ${member}`)).toEqual([
    '0 u-11',
    '1 u-12',
    '3 u-14',
    '4 u-15',
    '5 u-16',
    '6 u-17',
    '7 u-18',
  ])
  const places = Array.from({ length: 12 }, (_, index) => placeOf(index, 12))
  expect(new Set(places.map(place => JSON.stringify(place))).size).toBe(12)
  // The fourth sits at the bottom left; from the seventh on they sit below the table.
  expect(places[3]!.left).toBeLessThan(places[2]!.left)
  // Index 6 is the first below the table, at top 101. With 12 students the step is min(17, 80 / 5)
  // = 16, so the last stands at 4 + 5 * 16 = 84.
  expect(places.findIndex(({ top }) => top > 100)).toBe(6)
  expect(Math.max(...places.map(({ left }) => left))).toBeLessThan(85)
})

test('the button for the microphone follows the room', () => {
  const queue = [2, 3, 1].map(userId => ({ userId, timeStamp: userId }))
  const room = (rRaiseList: typeof queue, onMic: number[] = [], rIsRaiseMode = true) => ({
    rIsRaiseMode,
    rRaiseList,
    rUnicomList: onMic.map(userId => ({ userId })),
  })
  expect(microphoneOf(room([]), 1)).toEqual({ state: 'idle' })
  expect(microphoneOf(room(queue), 1)).toEqual({ state: 'queued', place: 3 })
  expect(microphoneOf(room(queue.slice(0, 2), [1]), 1)).toEqual({ state: 'speaking' })
  expect(microphoneOf(room(queue, [], false), 1)).toBeUndefined()
})

test('only stars of the table fly', () => {
  // In turn: a gain, a first number with nothing to compare, a fall to zero, another kind of
  // reward, and a gain on top of earlier stars.
  const changes: [now: number | null, before: number | null, kind: number | null][] = [
    [2, 0, 4],
    [2, null, 4],
    [0, 2, 4],
    [2, 0, 1],
    [5, 2, 4],
  ]
  expect(changes.map(change => starsFly(...change))).toEqual([true, false, false, false, true])
})
