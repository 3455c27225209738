/*
 * Pins the limits of the lesson rules, mostly by a value on each side of them. The rules get the
 * time as an argument, so lessons are built at a distance in seconds from one fixed moment and no
 * clock is mocked. Buttons are flattened to strings, which lets one table compare the card on the
 * home page with the dialog on the map for the same lesson.
 */
import { expect, test } from 'vitest'
import type { Course, StudySchedule } from '#common/school/lesson'
import {
  cardButtons,
  leaveCostsLesson,
  leaveFlags,
  lessonsAreOld,
  listState,
  mapButtons,
  mapState,
  seriesIsOpen,
} from './lesson-rules'

const now = Date.parse('2026-05-06T12:00:00+08:00')
const hour = 3600
const day = 24 * hour

/** A booked lesson that starts so many seconds from now. */
function lesson(seconds: number, fields: Partial<StudySchedule> = {}): StudySchedule {
  // Negative seconds give a lesson that has already started.
  const book_time = new Date(now + seconds * 1000).toISOString()
  return { id: 1, course_id: 1, status: 10, book_time, course: { id: 1, title: '' }, ...fields }
}

/**
 * Judges the lesson as the current one; the flags for leaving depend on the slot as well as on the
 * lesson.
 */
const current = (it: StudySchedule) => leaveFlags('current', { current: it }, now)
/**
 * Brackets mark a button that is grey and answers a press with its refusal.
 */
const show = (buttons: ReturnType<typeof cardButtons>) =>
  buttons.map(({ label, refusal }) => (refusal ? `(${label})` : label)).join(' ')

/**
 * An empty list is enough for the homework button, since the rule looks only at whether there is a
 * list.
 */
const homework = { id: 1, title: '', homeworks: [] }
const preview: Course = { id: 1, title: '', videos: [{ id: 1, type: 'PREVIEW' }] }
const attended = '2026-05-06T11:00:00+08:00'

// Card and map differ on purpose in several rows. At 601 s late the card shows a refusal, but the
// map does not look at truancy; an earlier attend_time lifts it on the card too. Exactly 4 hours
// after the start the map still counts the lesson as in class, while the card no longer offers it.
test.for<[string, StudySchedule, string, string]>([
  ['an hour and more ahead', lesson(hour), '请假', ''],
  ['within the last hour', lesson(hour - 1, { course: preview }), '预习 上课 请假', '预习 上课'],
  ['on leave, 300 s before', lesson(300, { status: 6 }), '取消请假', ''],
  ['on leave, 299 s before', lesson(299, { status: 6 }), '(取消请假)', ''],
  ['600 s late', lesson(-600), '上课', '上课'],
  ['601 s late', lesson(-601), '(旷课)', '上课'],
  ['601 s late but there before', lesson(-601, { attend_time: attended }), '上课', '上课'],
  ['4 h past its start', lesson(-4 * hour), '', '上课'],
  [
    'over an hour past, attended, no report yet',
    lesson(-hour - 1, { status: 1, attend_time: attended, course: homework }),
    '作业 上课 (报告生成中)',
    '上课 作业 (报告生成中)',
  ],
  [
    'finished',
    lesson(-2 * hour, { status: 1, finish_time: attended, user_course_report: { id: 3 } }),
    '课程报告 复习',
    '课程报告 复习',
  ],
  ['absent', lesson(-5 * hour, { status: 4, course: homework }), '作业 复习', '作业 复习'],
])('%s', ([, it, onCard, onMap]) => {
  expect(show(cardButtons(it, now, current(it)))).toBe(onCard)
  expect(show(mapButtons(it, now))).toBe(onMap)
})

// Seconds are cut to whole ones before the comparison, so 3600 itself already costs the lesson.
test('a leave costs the lesson from an hour before its start', () => {
  expect([3601, 3600].map(seconds => leaveCostsLesson(lesson(seconds), now))).toEqual([false, true])
})

// One second less than an hour ahead is in class for the list but still ahead for the map, which
// waits for the start itself.
test('list and map judge a lesson by two rules', () => {
  const at = [14 * day + 1, 14 * day, hour - 1, -1, -4 * hour - 1].map(seconds => lesson(seconds))
  expect(at.map(it => listState(it, now))).toEqual(['locked', 'ahead', 'inClass', 'inClass', 'done'])
  expect(at.map(it => mapState(it, now))).toEqual(['locked', 'ahead', 'ahead', 'inClass', 'done'])
  expect(mapState(lesson(hour, { finish_time: attended }), now)).toBe('done')
  expect(listState({ book_time: null }, now)).toBe('locked')
})

// Exactly 14 days is still closed here, though a lesson at that distance is no longer locked.
test('a series opens when its start is less than 14 days away', () => {
  const start = (seconds: number) => ({ start_time: lesson(seconds).book_time })
  expect([start(14 * day), start(14 * day - 1), {}].map(it => seriesIsOpen(it, now))).toEqual([
    false,
    true,
    false,
  ])
})

test('the next lesson can be left only while there is no current one', () => {
  const next = lesson(3 * day)
  expect(leaveFlags('next', { next }, now).canLeaveClass).toBe(true)
  expect(leaveFlags('next', { current: lesson(hour), next }, now).canLeaveClass).toBe(false)
})

// The number is the moment of loading, in seconds from now. A turning point makes lessons old if
// it lies after the loading and not after now: a next lesson one hour off has it exactly now, so
// loading a second ago is old and loading now is not.
test.for<[string, Parameters<typeof lessonsAreOld>[0], number, boolean]>([
  ['nothing has changed', { current: lesson(0), next: lesson(2 * hour) }, -1, false],
  ['a lesson may have been booked since', {}, -600, true],
  ['the clock was a day ahead', {}, day, true],
  ['the current lesson is over', { current: lesson(-4 * hour) }, -1, true],
  ['the next lesson has come within the hour', { next: lesson(hour) }, -1, true],
  ['it was within the hour already', { next: lesson(hour) }, 0, false],
])('lessons that were loaded before: %s', ([, known, loaded, old]) => {
  expect(lessonsAreOld(known, now + loaded * 1000, now)).toBe(old)
})
