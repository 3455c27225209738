import { afterEach, expect, test, vi } from 'vitest'
import { endsLesson, starsAfter, summaryOf } from './class-over'
import { lookForScan } from './work-code'

afterEach(() => vi.useRealTimers())

test('the end of a lesson is a new kind of reward, and not the first after a reload', () => {
  const changes: [before: number | null, now: number | null][] = [
    [null, 6],
    [0, 5],
    [2, 8],
    [8, 9],
    [0, 4],
    [6, 6],
    [6, null],
  ]
  expect(changes.filter(([before, now]) => endsLesson(now, before))).toEqual([
    [0, 5],
    [2, 8],
  ])
})

test('the count takes two seconds, however many stars there are', () => {
  expect([0, 399, 400, 1999, 2000, 9000].map(elapsed => starsAfter(elapsed, 5))).toEqual([0, 0, 1, 4, 5, 5])
  expect([1000, 1999, 2000].map(elapsed => starsAfter(elapsed, 900))).toEqual([450, 899, 900])
})

test('what the summary holds', () => {
  const parts = (
    classType: 'scratch' | 'rovik' | 'python',
    projectId?: number,
    receiveStatus = false,
    share = 5,
  ) => summaryOf({ classType, projectId, integrals: 10, giveIntegralsNum: share, receiveStatus })
  expect(parts('scratch', 7)).toEqual({ total: 10, divider: true, code: true, invitation: true })
  expect(parts('scratch', 7, true)).toEqual({ total: 15, divider: true, code: true, invitation: false })
  expect(parts('scratch', 7, false, 0)).toMatchObject({ code: true, invitation: false })
  expect(parts('scratch')).toEqual({ total: 10, divider: true, code: false, invitation: false })
  for (const type of ['rovik', 'python'] as const)
    expect(parts(type, 7)).toEqual({ total: 10, divider: false, code: false, invitation: false })
})

test('the look for a scan ends with it, with the summary, or after ten minutes', async () => {
  vi.useFakeTimers()
  const isScanned = vi.fn(async () => false)
  const found = vi.fn()
  lookForScan(isScanned, found)
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(isScanned).toHaveBeenCalledTimes(121)

  isScanned.mockClear()
  const close = lookForScan(isScanned, found)
  await vi.advanceTimersByTimeAsync(12_000)
  close()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(isScanned).toHaveBeenCalledTimes(2)
  expect(found).not.toHaveBeenCalled()

  isScanned.mockRejectedValueOnce(new Error('away')).mockResolvedValue(true)
  lookForScan(isScanned, found)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(isScanned).toHaveBeenCalledTimes(4)
  expect(found).toHaveBeenCalledOnce()
})
