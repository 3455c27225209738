/*
 * Runs reportEntry on a faked clock while the lesson that it reads changes under it, and checks
 * for which lesson the service is told.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { format } from '#common/time-text'
import { $Ajax } from '../shell/server-api'
import { reportEntry } from './report-entry'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const hour = 3_600_000

test.each([
  ['is moved', 7, 3, [7]],
  ['is cancelled: nobody has come to the next one yet', 8, 2, []],
])('who waits for a lesson that %s', async (_name, id, hours, reported) => {
  vi.useFakeTimers({ now: new Date('2026-03-04T18:00:00Z') })
  const told = vi.spyOn($Ajax, 'EnterClass').mockResolvedValue({} as never)
  const at = (start: number) => format(start, 'yyyy-MM-dd hh:mm:ss')
  let lesson: { id: number; book_time: string } | null = null
  void reportEntry(() => lesson)
  await vi.advanceTimersByTimeAsync(5000)
  lesson = { id: 7, book_time: at(Date.now() + hour) }
  // The look in these 5 seconds fixes the awaited id at 7: until a lesson is there, undefined is
  // handed on and the default reads the id anew. A later lesson 8 then ends the wait.
  await vi.advanceTimersByTimeAsync(5000)
  lesson = { id, book_time: at(Date.now() + hours * hour) }
  await vi.advanceTimersByTimeAsync(4 * hour)
  expect(told.mock.calls).toEqual(reported.map(study_schedule_id => [{ study_schedule_id }]))
})
