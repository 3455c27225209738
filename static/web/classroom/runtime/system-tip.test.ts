// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { useScratchStore } from '../../shell/stores/scratch'
import type { ScratchController } from './scratch-controller'
import { SystemTip } from './system-tip'

const start = new Date('2026-03-04T10:00:00Z')

// The fake clock drives both the dates and the minute's polling. A new store for each test keeps
// one countdown out of the next.
beforeEach(() => {
  vi.useFakeTimers({ now: start })
  setActivePinia(createPinia())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const button = () => (box.value.visible ? box.value.request?.confirmButtonText : undefined)

/**
 * Each call replaces the service's reply, with the start counted from the fake time at that
 * moment. The fields come last, so a row can override even the id.
 */
function work(minutes: number, fields = {}) {
  const book_time = new Date(Date.now() + minutes * 60_000).toISOString()
  const lesson = {
    id: 1,
    book_time,
    course: { id: 2, title: '迷宫', type: 10, classification: 101 },
    ...fields,
  }
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: lesson } as never)
  return new SystemTip({ inClass: false } as ScratchController)
}

/**
 * Polling stops first, so that no new question can follow the one closed here.
 */
async function end(tip: SystemTip) {
  tip.stop()
  if (button()) boxQueue.close()
  await vi.advanceTimersByTimeAsync(1000)
}

// Each closed question is followed by 130 seconds, which hold two polls. With 3.5 minutes to go,
// the second poll finds 90 seconds left and asks for the last time; with 50 minutes, the same
// lesson is not mentioned twice.
test.for([
  [61, {}, [], undefined],
  [50, {}, [], '立即进入教室'],
  [50, {}, ['close'], undefined],
  [1.5, {}, [], '直接上课'],
  // The hour's reminder comes once, the last one all the same.
  [3.5, {}, ['close'], '直接上课'],
  [1.5, { status: 6 }, [], undefined],
  [-30, { finish_time: '2026-03-04T09:55:00Z' }, [], undefined],
] as const)('a lesson in %f minutes, %j: %j, then "%s"', async ([minutes, fields, answers, text]) => {
  const tip = work(minutes, fields)
  tip.pollingCheckClass(true)
  await vi.advanceTimersByTimeAsync(0)
  for (const answer of answers) {
    boxQueue[answer]()
    await vi.advanceTimersByTimeAsync(130_000)
  }
  expect(button()).toBe(text)
  await end(tip)
})

// The poll at 60 seconds stays silent because toldLast already holds this lesson. At 90 seconds
// lessonBegins clears it, well before the next poll at 120.
test('when the lesson begins, whoever has stayed at the homework is asked at once', async () => {
  const tip = work(1.5)
  tip.pollingCheckClass(true)
  await vi.advanceTimersByTimeAsync(0)
  boxQueue.close()
  await vi.advanceTimersByTimeAsync(88_000)
  expect([useScratchStore().openClassCountDown, button()]).toEqual([2, undefined])
  await vi.advanceTimersByTimeAsync(4000)
  expect(button()).toBe('直接上课')
  await end(tip)
})

// 300 minutes make 18,000 seconds. The move to 400 minutes is seen only at the next poll, a minute
// later: 24,000 - 60 = 23,940.
test('the countdown follows a lesson that is moved, and ends with one that is cancelled', async () => {
  const tip = work(300)
  tip.pollingCheckClass(true)
  await vi.advanceTimersByTimeAsync(0)
  const shown = [useScratchStore().openClassCountDown]
  for (const change of [() => work(400), () => work(400, { status: 6 }), () => work(0, { id: undefined })]) {
    change()
    await vi.advanceTimersByTimeAsync(60_000)
    shown.push(useScratchStore().openClassCountDown)
  }
  expect(shown).toEqual([18_000, 23_940, 0, 0])
  await end(tip)
})
