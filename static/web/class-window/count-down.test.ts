/*
 * Runs a countdown on fake timers while the school's clock and the target moment are both shifted,
 * and checks the seconds shown and that the end is reported once.
 */
import { expect, test, vi } from 'vitest'
import { now, setServerTime } from '#common/clock'
import { CountDown } from './count-down'

test('a countdown follows its moment, also while the computer sleeps, and says once that it is over', () => {
  vi.useFakeTimers({ now: new Date('2026-03-04T18:00:00Z') })
  setServerTime(Date.now())
  let moment = now() + 300_000
  const over = vi.fn()
  const countDown = new CountDown()
  countDown.begin(() => moment, over)
  const shown = [countDown.left]
  const pass = () => {
    vi.advanceTimersByTime(1000)
    shown.push(countDown.left)
  }
  pass()
  setServerTime(now() + 200_000)
  pass()
  // 2.2 s left rounds to 1 after one tick and to 0 after the next, where the timer stops.
  moment = now() + 2_200
  for (let second = 0; second < 4; second++) pass()
  expect(shown).toEqual([300, 299, 98, 1, 0, 0, 0])
  expect(over).toHaveBeenCalledTimes(1)

  countDown.begin(() => moment + 60_000, over)
  // Stopping early must not report an end.
  countDown.stop()
  pass()
  expect([countDown.left, over.mock.calls.length]).toEqual([0, 1])
  vi.useRealTimers()
})
