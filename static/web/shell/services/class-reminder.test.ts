// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../server-api'
import { $attendClassReminder, reminder } from './class-reminder'

/**
 * `vi.mock` is lifted above the imports, so the object its factory reads must be hoisted too. Each
 * case then swaps `value`, which the reminder reads at the moment it decides.
 */
const route = vi.hoisted(() => ({ value: { name: 'rovik' } }))
vi.mock('../router', () => ({ WebRouter: { currentRoute: route } }))

const minute = 60_000
const hour = 60 * minute

// A frozen clock makes `book_time` and the delay taken from it exact to the millisecond.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  // The reminder is shared module state; left visible, it would spoil the next case's check that
  // nothing shows yet.
  reminder.visible = false
})

/**
 * Without a start it is an empty object, not a missing one, so `startPolling` gets past its check
 * for a lesson and asks for the next one.
 */
const lesson = (startsIn?: number, attended = false) =>
  startsIn === undefined
    ? {}
    : {
        book_time: new Date(Date.now() + startsIn).toISOString(),
        attend_time: attended ? 'now' : null,
        course: { title: '太空' },
      }

/** After how many milliseconds the dialog shows; undefined: never. */
test.each<[string, string, [number?, boolean?], number | undefined, number | undefined]>([
  ['a lesson that waits for the student', 'rovik', [5 * minute], undefined, 0],
  ['the same on the class page', 'scratch', [5 * minute], minute, undefined],
  ['one that is named the current one hours ahead', 'rovik', [9 * hour], undefined, 8.5 * hour],
  ['an attended lesson, the next one soon', 'scratch', [-minute, true], 20 * minute, 0],
  ['a lesson in two hours', 'rovik', [], 2 * hour, 1.5 * hour],
  ['one at the horizon', 'rovik', [], 48.5 * hour, 48 * hour],
  ['one behind it', 'rovik', [], 49 * hour, undefined],
  ['none', 'rovik', [], undefined, undefined],
])('%s', async (_name, name, current, next, shown) => {
  route.value = { name }
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: lesson(...current) } as never)
  vi.spyOn($Ajax, 'GetNextStudySchedules').mockResolvedValue({ study_schedule: lesson(next) } as never)
  await $attendClassReminder.startPolling()
  // Both 0 and undefined skip this, as neither has an earlier moment to look at.
  if (shown) {
    await vi.advanceTimersByTimeAsync(shown - 1)
    expect(reminder.visible).toBe(false)
  }
  // Sixty hours outlast the lesson at 49 hours, so a reminder wrongly set for it would have shown
  // by then.
  await vi.advanceTimersByTimeAsync(shown === undefined ? 60 * hour : 1)
  expect(reminder.visible).toBe(shown !== undefined)
})
