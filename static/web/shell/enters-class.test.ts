/*
 * Runs entersClass against a fixed clock, each row shifting the lesson's start by some minutes and
 * changing single fields of the lesson or the arrival.
 */
import { expect, test, vi } from 'vitest'
import { StudyStatus } from '#common/school/lesson'
import { type Arrival, entersClass } from './enters-class'

// The route rules import the store, but deciding on a class never calls it, so an empty module
// will do.
vi.mock('./stores/root', () => ({}))

const minute = 60_000
const now = Date.parse('2026-03-04T10:00:00Z')
const left = { status: StudyStatus.leave }
const over = { finish_time: '2026-03-04T09:59:00Z' }

// At a homework the limit is two minutes: a start in 3 minutes, 180000 ms, lies beyond 120000 and
// one in 1 minute within it. On the web site a Python course has no route, so the page it is on
// counts as the right one.
test.for<[string, number, object, Partial<Arrival>, boolean]>([
  ['tonight', 6 * 60, {}, {}, false],
  ['in an hour', 60, {}, {}, false],
  ['within the hour', 59, {}, {}, true],
  ['in the middle of it', -30, {}, {}, true],
  ['four hours ago', -240, {}, {}, false],
  ['over', -30, over, {}, false],
  ['on leave', 1, left, {}, false],
  ['of another kind', 1, { course: { type: 10, classification: 102 } }, {}, false],
  ['of another kind, on the web site', 1, { course: { type: 11 } }, { online: true }, true],
  ['of that kind', 1, { course: { type: 10, classification: 102 } }, { page: 'rovik' }, true],
  ['in 3 minutes, at the homework', 3, {}, { homework: true }, false],
  ['in a minute, at the homework', 1, {}, { homework: true }, true],
])('a page enters the class of a lesson or stays outside: %s', ([, minutes, fields, state, enters]) => {
  const course = { id: 1, title: '', type: 10, classification: 101 }
  const lesson = { book_time: new Date(now + minutes * minute).toISOString(), course, ...fields }
  expect(entersClass({ lesson, now, homework: false, page: 'scratch', online: false, ...state })).toBe(enters)
})
