// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setServerTime } from '#common/clock'
import { $Ajax } from '../api/ajax'
import { useSeriesStore } from './series'

const noon = Date.parse('2026-03-04T12:00:00+08:00')

beforeEach(() => {
  vi.useFakeTimers({ now: noon })
  setServerTime(noon)
  setActivePinia(createPinia())
})
afterEach(() => void vi.useRealTimers())

test.for<[string, number, object, boolean]>([
  ['in 31 minutes', 31, {}, false],
  ['in 29 minutes', 29, {}, true],
  ['on leave', 29, { status: 6 }, false],
  ['running', -170, {}, true],
  ['over', -90, { finish_time: '2026-03-04T11:30:00+08:00' }, false],
  ['three hours ago', -180, {}, false],
])('the home page has room for the way into class alone: a lesson %s', ([, minutes, fields, shown]) => {
  const series = useSeriesStore()
  // With 29 the lesson has run for -29 minutes, above the limit of -30, so the tip shows; 31 gives
  // -31 and hides it. With -180 it has run for exactly 180 minutes, and that limit is excluded
  // too.
  const book_time = new Date(noon + minutes * 60_000).toISOString()
  series.currentLesson = { id: 1, status: 10, book_time, ...fields } as never
  series.followAttendClassTip()
  expect(series.attendClassTip).toBe(shown)
  for (const jump of [1440, 480, 3, -3, -480, -1440]) {
    // Only the computer's clock jumps here. The second that follows fires the tip's interval once,
    // so the value checked is a fresh one.
    vi.setSystemTime(noon + jump * 60_000)
    vi.advanceTimersByTime(1000)
    expect(series.attendClassTip, `the computer’s clock is ${jump} minutes ahead`).toBe(shown)
  }
})

test('an answer that is older than what is shown counts no more', async () => {
  const series = useSeriesStore()
  const answers: ((status: number) => void)[] = []
  vi.spyOn($Ajax, 'GetNextStudySchedules').mockImplementation(
    () => new Promise(done => answers.push(status => done({ study_schedule: { id: 1, status } } as never))),
  )
  // Each call puts its question before its first await, so three resolvers wait in the order of
  // asking once this line is done.
  const asked = [1, 2, 3].map(() => series.loadNextLesson())
  for (const [place, status, shown] of [
    [1, 6, 6],
    [0, 10, 6],
    [2, 10, 10],
  ] as const) {
    // The second question is answered first and shows 6. The first one's 10 is older and changes
    // nothing; the third one's 10 is newer and replaces the 6.
    answers[place]!(status)
    await asked[place]
    expect(series.nextLesson?.status).toBe(shown)
  }
})
