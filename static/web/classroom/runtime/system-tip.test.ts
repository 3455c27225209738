// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import type { ScratchController } from './scratch-controller'
import { SystemTip } from './system-tip'

const start = new Date('2026-03-04T10:00:00Z')

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  setActivePinia(createPinia())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const button = () => (box.value.visible ? box.value.request?.confirmButtonText : undefined)

test.for([
  [61, [], undefined],
  [50, [], '立即进入教室'],
  [50, ['close'], undefined],
  [1.5, [], '直接上课'],
  // The hour's reminder comes once, the last one all the same.
  [3.5, ['close'], '直接上课'],
] as const)('a lesson in %f minutes: %j, then "%s"', async ([minutes, answers, text]) => {
  const book_time = new Date(start.getTime() + minutes * 60_000).toISOString()
  const lesson = { id: 1, book_time, course: { id: 2, title: '迷宫', type: 10, classification: 101 } }
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: lesson } as never)
  const tip = new SystemTip({ inClass: false } as ScratchController)
  tip.pollingCheckClass(true)
  await vi.advanceTimersByTimeAsync(0)
  for (const answer of answers) {
    boxQueue[answer]()
    await vi.advanceTimersByTimeAsync(130_000)
  }
  expect(button()).toBe(text)
  tip.stop()
  if (button()) boxQueue.close()
  await vi.advanceTimersByTimeAsync(1000)
})
