// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type App, type Component, createApp, nextTick } from 'vue'
import type { FeedbackQuestion } from '#common/school/feedback'
import { nextDialogLevel } from '#common/ui/dialog-level'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { toast } from '../../shell/services/toast'
import { useRootStore } from '../../shell/stores/root'
import { openClassPage } from '../class-owners'
import CheckDevice from '../device-check/CheckDevice.vue'
import Exam from '../exam/Exam.vue'
import Feedback from '../feedback/Feedback.vue'
import { unknownDevice } from '../media/device-sampler'
import type { ClassOwners } from '../use-class'
import HandIn from '../workspace/HandIn.vue'
import PassedWork from '../workspace/PassedWork.vue'
import AskForName from './AskForName.vue'
import BeginNotice from './BeginNotice.vue'
import LowMemory from './LowMemory.vue'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let app: App
let page: ClassOwners

/**
 * The place is never added to the document. What a panel draws within itself is found in the
 * returned element, while dialogs that are laid over the page are looked for in document. A second
 * call replaces app, so whoever shows two panels unmounts the first.
 */
function show(component: Component): HTMLElement {
  const place = document.createElement('div')
  app = createApp(component)
  app.mount(place)
  return place
}

// The fake clock has to stand before the page is opened: a room starts its heart beat when it is
// made, and that timer must be a fake one too.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  setActivePinia(createPinia())
  page = openClassPage('scratch')
})
afterEach(() => {
  app.unmount()
  page.room.release()
  vi.useRealTimers()
})

type Step = 'press' | 'begins'

// Each row has what happens after the notice is announced and the title left standing at the end,
// where an empty one means no dialog. In the third row the first begin enters the class and keeps
// the notice up, so the second calls enter again and must not run begin twice. In the fourth the
// press has closed the notice, so the begin only opens it anew.
test.each<[string, Step[], string]>([
  ['by a press', ['press'], ''],
  ['when the lesson begins', ['begins'], '开始上课'],
  ['once, when countdown and teacher come together', ['begins', 'begins'], '开始上课'],
  ['once, when the lesson begins after the press', ['press', 'begins'], '开始上课'],
  ['once, when the last dialog is closed too', ['begins', 'press'], ''],
])('the class starts %s', async (_name, steps, title) => {
  show(BeginNotice)
  const dialog = document
  const begin = vi.fn()
  page.room.countDown.left = 30
  page.room.notice.announce(begin)
  await nextTick()
  expect(dialog.querySelector('header')?.textContent).toBe('准备上课')
  expect(begin).not.toHaveBeenCalled()
  for (const step of steps) {
    if (step === 'press') dialog.querySelector('button')!.click()
    else {
      page.room.countDown.left = 0
      page.room.notice.lessonBegins()
    }
    await nextTick()
  }
  expect(begin).toHaveBeenCalledOnce()
  // The notice wraps the begin it is given: after it the film is restored and the chat opened, so
  // an open chat shows that the wrapper ran to its end.
  expect(page.chat.isOpen).toBe(true)
  const shown = dialog.querySelector('.layer header')
  expect(shown?.textContent ?? '').toBe(title)
})

test('a class that is over before the child has pressed does not begin any more', async () => {
  show(BeginNotice)
  const dialog = document
  const begin = vi.fn()
  page.room.notice.announce(begin)
  await nextTick()
  expect(dialog.querySelector('.layer')).not.toBeNull()
  vi.spyOn($Ajax, 'GetClassInfo').mockRejectedValue(new Error('away'))
  // This place has no storage to empty.
  vi.spyOn(console, 'warn').mockReturnValueOnce()
  // leaveClass cancels the notice only after the socket and the login have ended, so it is awaited
  // to the end before the dialog is looked for.
  await page.room.leaveClass()
  expect(dialog.querySelector('.layer')).toBeNull()
  expect(begin).not.toHaveBeenCalled()
})

test('the begin of the class is told above an open lesson video', async () => {
  show(BeginNotice)
  const dialog = document
  // Takes a dialog level as an open video would; the notice comes later and has to get a higher
  // one.
  const video = nextDialogLevel()
  page.room.notice.lessonBegins()
  await nextTick()
  expect(Number(dialog.querySelector<HTMLElement>('.layer')!.style.zIndex)).toBeGreaterThan(video)
})

// The first reading, exactly 100 MiB, is not low yet. The warning comes at 90,000,000 bytes and is
// closed in minute 2. In minute 6 it stays away, though six minutes have passed since it first
// came, and in minute 8, six after the press, it comes again.
test('low memory is told once in five minutes', async () => {
  show(LowMemory)
  const warning = document
  const reads = async (free: number, minutes = 0) => {
    vi.advanceTimersByTime(minutes * 60_000)
    page.media.deviceData = { ...unknownDevice, memory: { ...unknownDevice.memory, free } }
    await nextTick()
    return warning.querySelector('header') !== null
  }
  expect(await reads(104_857_600)).toBe(false)
  expect(await reads(90_000_000)).toBe(true)
  await reads(91_000_000, 2)
  warning.querySelector('button')!.click()
  expect(await reads(92_000_000, 4)).toBe(false)
  expect(await reads(93_000_000, 2)).toBe(true)
})

test('what the teacher has sent before the panels stand on the page is there when they come', async () => {
  vi.stubGlobal('fetch', async () => Response.json([]))
  vi.spyOn($Ajax, 'GetFeedback').mockResolvedValue({ data: { items: [] } } as never)
  vi.spyOn(page.connection.reports, 'notice').mockResolvedValue()
  page.connection.roomId = 20
  page.connection.setTeacher({ id: 3, name: '小鹿老师' })
  const send = (from: string, type: string) => {
    const data = JSON.stringify({ type, value: 'check' })
    const message = { from, time: 0, elements: [{ type: 'custom', data }] }
    page.connection.messages.events.emit('message', message as never)
  }
  const panels = {
    EXAM_PAPER: Exam,
    QUESTION_NAIRE: Feedback,
    CLASS_BEGIN: BeginNotice,
    STUDENT_DEVICE: CheckDevice,
  }
  // The teacher has id 3, so only messages from t-3 count. The round of u-2 comes first and must
  // open nothing, or the second would prove nothing.
  for (const from of ['u-2', 't-3']) {
    for (const type of Object.keys(panels)) send(from, type)
    await vi.advanceTimersByTimeAsync(25_000)
    const { deviceCheck, exam, feedback, room } = page
    const opened = [exam.paper, feedback.form, room.notice.isTold, deviceCheck.isOpen]
    expect(opened.map(Boolean)).toEqual(Array(4).fill(from === 't-3'))
  }
  const isSeen = () => document.querySelector('.layer') !== null
  for (const panel of Object.values(panels)) {
    show(panel)
    // Whoever had to fill in the form first would miss the lesson.
    expect(isSeen()).toBe(panel !== Feedback)
    app.unmount()
  }
  // The form waits for both the notice and the device check: with only the first gone it stays
  // hidden, and it appears when the second ends.
  show(Feedback)
  page.room.notice.enter()
  await nextTick()
  expect(isSeen()).toBe(false)
  page.deviceCheck.end()
  await nextTick()
  expect(isSeen()).toBe(true)
  vi.unstubAllGlobals()
})

test.each([0, 3])(
  'a work that was passed with %s stars before its panel stood there leads on',
  async stars => {
    // Praised before the panel is mounted, so the panel has to start from the state it finds and
    // cannot wait for a change. Zero stars must free the button as well.
    page.work.passed.praise(stars)
    const panel = show(PassedWork)
    await vi.advanceTimersByTimeAsync(10_000)
    const goOn = panel.querySelector('button')!
    expect(goOn.disabled).toBe(false)
    goOn.click()
    expect(page.work.passed.isShown).toBe(false)
  },
)

test('the form about the lesson makes way for the last scene, and comes back as it was', async () => {
  const question: FeedbackQuestion = { id: 1, seq_num: 1, title: '喜欢这节课吗？', stars: [] }
  // This answer stands for every later request; the single empty one set below is used up first,
  // so the first ask fails and the second opens the form.
  vi.spyOn($Ajax, 'GetFeedback').mockResolvedValue({ data: { items: [question] } } as never)
  show(Feedback)
  // The teacher sends it again after an empty record.
  vi.mocked($Ajax.GetFeedback).mockResolvedValueOnce({ data: { items: null } } as never)
  for (const isShown of [false, true]) {
    await page.feedback.ask(1)
    expect(page.feedback.form !== null).toBe(isShown)
  }
  expect(toast.msg).toBe('反馈内容获取失败，请联系老师重新获取！')
  const remark = () => document.querySelector('textarea')
  remark()!.value = '还想再来'
  remark()!.dispatchEvent(new Event('input'))
  page.room.lastScene = 'gift'
  await nextTick()
  expect(remark()).toBeNull()
  page.room.lastScene = 'closed'
  await nextTick()
  // The textarea was out of the document in between, so its text must come from what was kept
  // apart from it.
  expect(remark()!.value).toBe('还想再来')
})

test('a final exam that is sent again keeps its answers until they are handed in', async () => {
  vi.stubGlobal('fetch', async () => Response.json([]))
  vi.spyOn($Ajax, 'PostExamination').mockResolvedValue(undefined as never)
  const notice = vi.spyOn(page.connection.reports, 'notice').mockResolvedValue()
  const { exam } = page
  show(Exam)
  await exam.begin(3)
  const items = [{ sort_num: 1, answer: 'A' }] as never
  exam.paper!.items = items
  // The second message comes twice.
  for (const number of [4, 4]) await exam.begin(number)
  expect(exam.paper).toMatchObject({ sequenceNumber: 4, items })
  // Three begins but two notices: the repeated 4 is not reported again.
  expect(notice).toHaveBeenCalledTimes(2)

  await exam.handIn()
  await exam.begin(5)
  expect(exam.paper).toMatchObject({ items: [], finished: null })
  vi.unstubAllGlobals()
})

test('nobody hands in the next task by the question about the last one', async () => {
  useRootStore().user.mobile = '13900000000'
  const { questions, work } = page
  const handIn = vi.spyOn(work, 'handIn').mockResolvedValue()
  // Only the id differs between the two timers, and that alone must tell the box that the task has
  // changed.
  const timer = (id: number) => ({ question: { id }, clearTimer() {} }) as unknown as typeof questions.timer
  questions.timer = timer(1)
  work.hasTask = true
  const button = show(HandIn).querySelector('button')!
  button.click()
  expect(box.value.request?.title).toBe('提交作业')
  questions.timer = timer(2)
  await vi.advanceTimersByTimeAsync(600)
  expect(box.value.visible).toBe(false)
  boxQueue.confirm()
  expect(handIn).not.toHaveBeenCalled()

  button.click()
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(600)
  expect(handIn).toHaveBeenCalledOnce()
})

test('the name that the class asks for takes back nothing that another device has changed', async () => {
  useRootStore().setUser({ id: 7, nickname: '小米' })
  // Another device has changed the nickname since this page read it. The save has to take 大米 from
  // the service and not the stale 小米 from the store, and add only the new name.
  vi.spyOn($Ajax, 'GetProfile').mockResolvedValue({ user: { id: 7, nickname: '大米' } } as never)
  const save = vi.spyOn($Ajax, 'UpdateUserInfo').mockResolvedValue({} as never)
  const place = show(AskForName)
  const input = place.querySelector('input')!
  input.value = '王小米'
  input.dispatchEvent(new Event('input'))
  place.querySelector('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce())
  expect(save.mock.lastCall![0]).toMatchObject({ user: { name: '王小米', nickname: '大米' } })
})
