// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { setServerTime } from '#common/clock'
import { WebRouter } from '../shell/router'
import { $Ajax } from '../shell/server-api'
import { newAgoraClass } from './agora-class'
import { followLesson } from './follow-lesson'

vi.mock('../shell/router', () => ({ WebRouter: { replace: vi.fn() } }))

/**
 * Two hours after the faked present, so the lesson still counts as to come and its start is taken
 * over.
 */
const later = { id: 5, book_time: '2026-03-04T20:00:00+08:00' }
const none = { id: undefined }

// Each row lists the answers to successive looks, whether the student is sent away, and the start
// shown at the end. A lone answer without a lesson changes nothing; undefined makes the request
// fail, and such a look is skipped before it can count as a cancellation.
test.for<[string, (object | undefined)[], boolean, string]>([
  ['is moved', [later, later], false, '2026-03-04 20:00:00'],
  ['is cancelled', [none, none], true, ''],
  ['is missing in one answer', [none, later, none], false, '2026-03-04 20:00:00'],
  ['is unknown while the service is away', [none, undefined, undefined, later], false, '2026-03-04 20:00:00'],
])('the lesson that a student waits for %s', async ([, answers, leaves, start]) => {
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  setServerTime(Date.now())
  vi.mocked(WebRouter.replace).mockClear()
  const agora = newAgoraClass()
  agora.course_info.study_schedule_id = 5
  // Without a visible timer the first look would end the watch.
  agora.widgets.timer = { hide: false, close() {} }
  const end = followLesson(agora)
  for (const study_schedule of answers) {
    vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(async () => {
      if (!study_schedule) throw new Error('away')
      return { study_schedule }
    })
    // Exactly the pause between two looks, so each answer is met once.
    await vi.advanceTimersByTimeAsync(60_000)
  }
  end()
  expect(WebRouter.replace).toHaveBeenCalledTimes(leaves ? 1 : 0)
  expect(agora.start_time).toBe(start)
  vi.useRealTimers()
})
