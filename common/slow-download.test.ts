/*
 * Drives `watchSpeed` on fake timers: exactly 100,000 bytes a second passes, one byte less in 30 s
 * is reported.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watchSpeed } from './slow-download'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a download is slow below 3,000,000 bytes in 30 s, and is called so once', () => {
  const onSlow = vi.fn()
  const watch = watchSpeed(100_000, onSlow)
  watch.received = 3_000_000
  vi.advanceTimersByTime(30_000)
  expect(onSlow).not.toHaveBeenCalled()
  watch.received += 2_999_999
  // Time for three looks; the first ends the watch.
  vi.advanceTimersByTime(90_000)
  expect(onSlow).toHaveBeenCalledTimes(1)
})
