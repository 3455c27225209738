/*
 * Shows on fake timers that a burst runs once with its first argument, and that a later call waits
 * anew.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { throttle } from './throttle'

afterEach(() => vi.useRealTimers())

test('the first of several quick calls runs once, at the end of its delay', () => {
  vi.useFakeTimers()
  const calls: number[] = []
  const throttled = throttle((value: number) => calls.push(value), 300)
  for (const value of [1, 2, 3]) {
    throttled(value)
    vi.advanceTimersByTime(50)
  }
  expect(calls).toEqual([])
  // Completes the 300 ms, 150 having passed in the loop.
  vi.advanceTimersByTime(150)
  throttled(4)
  vi.advanceTimersByTime(300)
  expect(calls).toEqual([1, 4])
})
