// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followServerTime, now, setServerTime } from '#common/clock'
import { $Ajax } from '../api/ajax'
import { $EventBus } from '../event-bus'
import { $attendClassReminder, reminder } from './reminder'

// The reminder only needs this module to enter the classroom, which no test here does.
vi.mock('../launch/open-workspace', () => ({}))

const minute = 60_000
const noon = Date.parse('2026-03-04T12:00:00+08:00')
/**
 * A lesson that starts `at` minutes from noon, before it if negative.
 */
const lesson = (at: number, fields = {}) => ({
  id: 1,
  book_time: new Date(noon + at * minute).toISOString(),
  status: 10,
  course: { id: 2, title: '迷宫' },
  ...fields,
})
const early = '2026-03-04T11:50:00+08:00'
/**
 * What the service tells as the current lesson. It is read at each request, so a test changes the
 * timetable by assigning it.
 */
let current: object

beforeEach(() => {
  vi.useFakeTimers({ now: noon })
  // The reminder reckons by `now()`, so the server's time has to start at the same moment as the
  // faked clock.
  setServerTime(noon)
  vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(async () => ({ study_schedule: current }) as never)
  vi.spyOn($Ajax, 'GetNextStudySchedules').mockResolvedValue({ study_schedule: {} } as never)
})
afterEach(() => {
  // The reminder's state and its interval live in the module; this clears them while the faked
  // timers are still in place.
  $EventBus.emit('studentLeft')
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The computer sleeps, and its timers with it. */
const sleep = (minutes: number) => setServerTime(now() + minutes * minute)
/**
 * The async form also lets the replies of the service arrive between the ticks.
 */
const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * minute)
/** The school changes the timetable. */
function book(next: object, minutes: number) {
  current = next
  return pass(minutes)
}

// Each row gives the lesson at noon, what happens then, and whether the reminder is open a minute
// later. With a start 300 minutes away, 271 minutes leave 29, which is within the half hour; 60
// leave 240, which is not.
test.for<[string, object, () => unknown, boolean]>([
  ['is within the hour', lesson(55), () => {}, true],
  ['is far away', lesson(300), () => pass(60), false],
  ['has come within half an hour', lesson(300), () => pass(271), true],
  ['has come while the computer slept', lesson(300), () => sleep(271), true],
  ['has begun while the computer slept', lesson(300), () => sleep(310), true],
  ['has ended while the computer slept', lesson(300), () => sleep(600), false],
  ['was booked meanwhile', {}, () => book(lesson(20), 10), true],
  ['was moved away', lesson(20), () => book(lesson(300), 10), false],
  ['was cancelled', lesson(20), () => book({}, 10), false],
  ['got leave meanwhile', lesson(300), () => book(lesson(300, { status: 6 }), 271), false],
  [
    'was left, and taken back within half an hour',
    lesson(25, { status: 6 }),
    () => book(lesson(25), 10),
    true,
  ],
  ['was looked into before its start', lesson(20, { attend_time: early }), () => {}, true],
  ['has begun, and the student is there', lesson(5, { attend_time: early }), () => pass(11), false],
  ['is over', lesson(-30, { finish_time: '2026-03-04T11:59:00+08:00' }), () => {}, false],
])('a student is reminded of a lesson within a minute: it %s', async ([, known, happens, shown]) => {
  current = known
  await $attendClassReminder.startPolling()
  await happens()
  // The reminder looks at the clock once a minute, so this tick is the first to notice what a
  // sleep has skipped.
  await pass(1)
  expect(reminder.visible).toBe(shown)
  // Once is enough.
  $attendClassReminder.hide()
  // Longer than the ten minutes after which the timetable is asked for again: a fresh reply must
  // not reopen what was closed.
  await pass(12)
  expect(reminder.visible).toBe(false)
})

test('who closes the reminder long before the lesson gets another one half an hour before', async () => {
  current = lesson(55)
  await $attendClassReminder.startPolling()
  const shown: boolean[] = []
  // After 24 minutes 31 are left, too many. After 2 more there are 29, and the reminder at 55 was
  // too early to stand for this one. At 14 the second still counts.
  for (const minutes of [24, 2, 15]) {
    $attendClassReminder.hide()
    await pass(minutes)
    shown.push(reminder.visible)
  }
  expect(shown).toEqual([false, true, false])
})

test('the next lesson waits until the student has left the one before', async () => {
  const attended = { attend_time: '2026-03-04T11:10:00+08:00' }
  const next = lesson(15, { id: 3, course: { id: 4, title: '海底音乐会' } })
  vi.mocked($Ajax.GetNextStudySchedules).mockResolvedValue({ study_schedule: next } as never)
  current = lesson(-50, attended)
  await $attendClassReminder.startPolling()
  // The next lesson is only 10 minutes away by now, but the current one has no `finish_time` yet.
  await pass(5)
  expect(reminder.visible).toBe(false)
  current = lesson(-50, { ...attended, finish_time: '2026-03-04T12:05:00+08:00' })
  // One minute is enough: a lesson that is due and not yet told makes each tick ask the service
  // again.
  await pass(1)
  expect(reminder).toMatchObject({ visible: true, courseTitle: '海底音乐会' })
})

test.for([1440, 480, 3, -3, -480, -1440])(
  'the computer’s clock jumps by %i minutes: who is reminded stays the same',
  async jump => {
    const end = followServerTime(async () => setServerTime(now()))
    for (const [at, shown] of [
      [300, false],
      [55, true],
      [-30, true],
      [-300, false],
    ] as const) {
      current = lesson(at)
      await $attendClassReminder.startPolling()
      // Only the date jumps, up to a day either way; the timers keep their pace, so the next tick
      // still comes after a minute.
      vi.setSystemTime(Date.now() + jump * minute)
      await pass(1)
      expect(reminder.visible, `a lesson in ${at} minutes`).toBe(shown)
    }
    end()
  },
)
