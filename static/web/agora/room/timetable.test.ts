// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { setServerTime } from '#common/clock'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { openClassPage } from '../class-owners'

vi.mock('../../shell/router', () => ({ WebRouter: { replace: vi.fn() } }))

const later = { id: 5, book_time: '2026-03-04T20:00:00+08:00' }
const none = { id: undefined }

test.for<[string, (object | undefined)[], boolean, string]>([
  ['is moved', [later, later], false, '2026-03-04 20:00:00'],
  ['is cancelled', [none, none], true, '2026-03-04 19:00:00'],
  ['is missing in one answer', [none, later, none], false, '2026-03-04 20:00:00'],
  ['is unknown while the service is away', [none, undefined, undefined, later], false, '2026-03-04 20:00:00'],
])('the lesson that a student waits for %s', async ([, answers, leaves, start]) => {
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  setServerTime(Date.now())
  vi.mocked(WebRouter.replace).mockClear()
  const { connection, room } = openClassPage()
  connection.lesson = { ...connection.lesson, id: 5 }
  connection.startTime = '2026-03-04 19:00:00'
  room.awaitStart()
  for (const study_schedule of answers) {
    vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(async () => {
      if (!study_schedule) throw new Error('away')
      return { study_schedule }
    })
    await vi.advanceTimersByTimeAsync(60_000)
  }
  room.release()
  expect(WebRouter.replace).toHaveBeenCalledTimes(leaves ? 1 : 0)
  expect(connection.startTime).toBe(start)
  vi.useRealTimers()
})
