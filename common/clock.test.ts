/*
 * Checks that lesson time survives a changed computer clock, and when the service is asked again.
 * Fake timers drive both `Date` and `performance`, while `vi.setSystemTime` moves `Date` alone,
 * which is what a jump looks like.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followServerTime, now, setServerTime } from './clock'

const minute = 60_000
const hour = 60 * minute
const school = Date.parse('2026-03-04T18:00:00+08:00')

beforeEach(() => void vi.useFakeTimers({ now: school - 24 * hour }))
afterEach(() => void vi.useRealTimers())

test.for<[string, number]>([
  ['a day forwards', 24 * hour],
  ['8 hours forwards', 8 * hour],
  ['3 minutes forwards', 3 * minute],
  ['3 minutes back', -3 * minute],
  ['8 hours back', -8 * hour],
  ['a day back', -24 * hour],
])('lessons keep their time when the computer’s clock jumps by %s', async ([, jump]) => {
  setServerTime(school)
  const ask = vi.fn(async () => setServerTime(school + 2 * minute))
  const end = followServerTime(ask)
  await vi.advanceTimersByTimeAsync(minute)
  expect([now() - school, ask.mock.calls.length]).toEqual([minute, 0])
  vi.setSystemTime(Date.now() + jump)
  expect(now() - school).toBe(minute)
  await vi.advanceTimersByTimeAsync(minute)
  // The answer renews both reference times in `known`, so the later looks within this minute find
  // no jump.
  expect(ask, 'the service is asked once').toHaveBeenCalledTimes(1)
  end()
})

test('the service is asked until it answers', async () => {
  setServerTime(school, false)
  // The look at 10 s fails and the one at 20 s answers with a sure time, which makes two.
  const ask = vi.fn(async () => setServerTime(school)).mockRejectedValueOnce(new Error('no network'))
  const end = followServerTime(ask)
  await vi.advanceTimersByTimeAsync(minute)
  expect(ask).toHaveBeenCalledTimes(2)
  end()
  vi.setSystemTime(0)
  await vi.advanceTimersByTimeAsync(minute)
  expect(ask).toHaveBeenCalledTimes(2)
})
