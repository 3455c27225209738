/*
 * Checks the installer watch against a scripted row of answers and faked time, both for the
 * outcome and for the moment it is told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watchInstaller } from './installer-watch'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.for<[string, (boolean | 'fails')[], string, number]>([
  ['no installer', [false], 'none', 0],
  ['one that ends', [true, true, false], 'finished', 10_000],
  ['nobody can tell', ['fails'], 'finished', 20_000],
])('%s', async ([, answers, outcome, after]) => {
  const onEnd = vi.fn()
  const left = [...answers]
  watchInstaller(async () => {
    const answer = left.shift()
    if (answer === 'fails') throw new Error('no list of processes')
    return answer as boolean
  }, onEnd)
  // Stops a millisecond short of the end. Two answers of true cost two waits of 5,000, so the
  // watch must be silent at 9,999 and speak at 10,000.
  await vi.advanceTimersByTimeAsync(Math.max(0, after - 1))
  if (after) expect(onEnd).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(onEnd).toHaveBeenCalledExactlyOnceWith(outcome)
})
