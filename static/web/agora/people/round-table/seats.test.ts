import { expect, test } from 'vitest'
import { placeOf, type RoundSeat, seatsOf, withCentre } from './seats'

/** Two children have the same name: only ids tell them apart. */
const students = ['u-1', 'u-2', 'u-3', 'u-4'].map(id => ({ id, name: '小雨', onlineStatus: id !== 'u-4' }))
const teacher = { id: 't-1' }
const ids = (seats: RoundSeat[]) => seats.map(({ id, isMain }) => (isMain ? `(${id})` : id)).join(' ')

test.each([
  ['everybody', 'u-3 u-2 u-1', 't-1', 'u-1 u-2 u-3 (t-1)'],
  ['one is offline', 'u-1 u-2 u-3 u-4', 't-1', 'u-1 u-2 u-3 (t-1)'],
  ['not all sit there', 'u-2', 't-1', 'u-2 (t-1)'],
  ['a student in the middle', 'u-1 u-2 u-3', 'u-2', 'u-1 u-3 t-1 (u-2)'],
  ['who has left the table', 'u-1 u-3', 'u-2', 'u-1 u-3 (t-1)'],
  ['who has gone offline', 'u-1 u-4', 'u-4', 'u-1 (t-1)'],
])('seats: %s', (_, table, centre, expected) => {
  expect(ids(seatsOf(students, table.split(' '), teacher, centre))).toBe(expected)
})

test('who goes into the middle changes places with the one who was there, again and again', () => {
  let seats = seatsOf(students, ['u-1', 'u-2', 'u-3'], teacher, 't-1')
  const after = ['u-1', 'u-3', 'u-9', 'u-3', 't-1'].map(id => ids((seats = withCentre(seats, id))))
  expect(after).toEqual([
    't-1 u-2 u-3 (u-1)',
    't-1 u-2 u-1 (u-3)',
    't-1 u-2 u-1 (u-3)',
    't-1 u-2 u-1 (u-3)',
    'u-3 u-2 u-1 (t-1)',
  ])
})

test('no seat lies on another', () => {
  for (let count = 1; count <= 7; count++) {
    const table = Array.from({ length: count - 1 }, (_, index) => `u-${index}`)
    const people = table.map(id => ({ id, onlineStatus: true }))
    const places = seatsOf(people, table, teacher, 't-1').map(seat => placeOf(seat, count))
    for (const [index, a] of places.entries())
      for (const b of places.slice(index + 1))
        expect(Math.abs(a.left - b.left) > 30 || Math.abs(a.top - b.top) > 27).toBe(true)
  }
})
