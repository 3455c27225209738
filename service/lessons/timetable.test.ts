/*
 * Checks how lessons are divided into last, current and next around a given moment, how overdue
 * ones are settled, and how missed ones are booked again. Start times are offsets in hours from
 * one fixed noon. The expected results need a process zone at +08:00, because midnight and written
 * times follow the local zone.
 */
import { expect, test } from 'vitest'
import { firstTables, rebookPast } from './first-lessons'
import { day, hour, type Lesson } from './records'
import { settle, timetable, zonedTime } from './timetable'

const noon = Date.parse('2026-05-06T12:00:00+08:00')

function lesson(id: number, hours: number, more: Partial<Lesson> = {}): Lesson {
  return { id, student: 1, series: 1, course: id, start: noon + hours * hour, status: 10, ...more }
}

// Expected ids stand for last, current and next. A lesson at -4 has used up its 4 h exactly at
// noon, so it is not current. The walk-in at 0.1 beats the lesson at -1, which becomes last
// because it starts before 12:06.
test.for<[string, Lesson[], (number | undefined)[]]>([
  ['today, still ahead', [lesson(1, -48), lesson(2, 6), lesson(3, 30)], [1, 2, 3]],
  ['today, 4 h past its start', [lesson(1, -4), lesson(2, 30)], [1, undefined, 2]],
  ['today, finished early', [lesson(1, -1, { finished: noon }), lesson(2, 30)], [1, undefined, 2]],
  ['two today', [lesson(1, -1), lesson(2, 3)], [undefined, 1, 2]],
  [
    'a walk-in lesson beside another',
    [lesson(1, -1), lesson(2, 0.1, { walkIn: true }), lesson(3, 3)],
    [1, 2, 3],
  ],
  ['a walk-in lesson 1 h past its start', [lesson(1, -1, { walkIn: true }), lesson(2, 3)], [1, 2, undefined]],
  ['only tomorrow', [lesson(1, 13)], [undefined, undefined, 1]],
  ['none', [], [undefined, undefined, undefined]],
])('%s', ([, lessons, expected]) => {
  const { last, current, next } = timetable(lessons, noon)
  expect([last?.id, current?.id, next?.id]).toEqual(expected)
})

test('a lesson that is over counts as attended or absent', () => {
  const lessons = [
    lesson(1, -5, { attended: noon - 5 * hour }),
    lesson(2, -5),
    lesson(3, -5, { status: 6 }),
    lesson(4, -3),
  ]
  settle(lessons, noon)
  // Lessons 1 to 3 ran out at 11:00, but 3 was not booked and keeps its 6; lesson 4 runs until
  // 13:00 and stays 10.
  expect(lessons.map(({ status }) => status)).toEqual([1, 4, 6, 10])
  expect(zonedTime(lessons[3]!.start)).toBe('2026-05-06T09:00:00+08:00')
})

test('when all lessons have gone by, those that were missed are booked anew, and the attended ones stay', () => {
  const tables = firstTables(noon)
  const [first, , , fourth] = tables.lessons
  fourth!.attended = fourth!.start
  expect(rebookPast(tables, noon)).toBe(false)
  expect(rebookPast(tables, noon + 60 * day)).toBe(true)
  expect(tables.lessons).toEqual(expect.arrayContaining([first, fourth]))
  // Sorting ignores the order of booking, yet a missing or doubled course still shows.
  expect(tables.lessons.map(({ course }) => course).toSorted()).toEqual(
    firstTables(noon)
      .lessons.map(({ course }) => course)
      .toSorted(),
  )
})
