/*
 * Checks the two-second limit and the counting of clicks against a faked clock.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fiveClicks } from './five-clicks'

afterEach(() => void vi.useRealTimers())

test.for([
  ['the fifth click after 2000 ms', [0, 1, 1, 1, 2000], 1],
  ['the fifth click too late', [0, 1, 1, 1, 2001], 0],
  ['a late click begins anew', [0, 3000, 3000, 3000, 3000, 3001], 1],
  ['ten clicks', [0, 1, 2, 3, 4, 5, 6, 7, 8, 9], 2],
] as const)('%s', ([, times, acted]) => {
  vi.useFakeTimers({ now: 1_000_000 })
  const act = vi.fn()
  const click = fiveClicks(act)
  // Times count from the start, not from the click before: in the third row 3000 opens a new count
  // and 3001 is its fifth click.
  for (const time of times) {
    vi.setSystemTime(1_000_000 + time)
    click()
  }
  expect(act).toHaveBeenCalledTimes(acted)
})
