/*
 * Lets the free period for a leave run out while the question is open. The mocked agrees moves the
 * shared clock on at each call and says yes to the first question alone, so leaveClass must start
 * over and ask again with the warning.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { now, setServerTime } from '#common/clock'
import type { StudySchedule } from '#common/school/lesson'
import { $Ajax } from '../../core/api/ajax'
import { agrees } from '../../core/feedback/msg-box'
import { leaveClass } from './lesson-actions'

vi.mock('../../core/launch/open-workspace', () => ({}))
vi.mock('../../core/start/server-clock', () => ({ syncServerClock: async () => {} }))
vi.mock('../../core/feedback/msg-box', () => ({ agrees: vi.fn() }))

const minute = 60_000

beforeEach(() => setActivePinia(createPinia()))

test('who thinks until a leave costs the lesson is asked again before it does', async () => {
  const lesson = { id: 7, book_time: new Date(now() + 61 * minute).toISOString() } as StudySchedule
  const asked: unknown[] = []
  vi.mocked(agrees).mockImplementation(async ({ msg, danger }) => {
    asked.push([msg, danger])
    // From 61 minutes ahead the first answer leaves 58, which is within the hour that costs the
    // lesson.
    setServerTime(now() + 3 * minute)
    return asked.length === 1
  })
  const leave = vi.spyOn($Ajax, 'AskLeave').mockResolvedValue({})
  await leaveClass(lesson)
  expect(asked).toEqual([
    ['确定请假？', false],
    ['距离上课时间不足一小时，请假将会扣课次，依然确认请假吗？', true],
  ])
  // The yes to the free leave must not count for the costly one.
  expect(leave).not.toHaveBeenCalled()
})
