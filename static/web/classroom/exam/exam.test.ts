// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { useRootStore } from '../../shell/stores/root'
import { openClassPage } from '../class-owners'
import { useClass } from '../use-class'
import type { Exam } from './exam'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
/**
 * The mock factories below run before the imports, so the map must be hoisted with them. It is the
 * one thing that passes from one opened page to the next.
 */
const disk = vi.hoisted(() => new Map<string, unknown>())
vi.mock('../../shell/services/offline-store', () => ({
  createOfflineStore: () => ({
    getItem: async (key: string) => disk.get(key),
    setItem: async (key: string, value: unknown) => void disk.set(key, value),
    removeItem: async (key: string) => void disk.delete(key),
  }),
}))
/**
 * The window's name is read at each call, so a later page can stand in another window than the one
 * that wrote the paper.
 */
const here = vi.hoisted(() => ({ window: 'a' }))
vi.mock('../../class-window/open-windows', () => ({ thisWindow: async () => here.window }))

const items = [{ seq_num: 1, correct_answer: [2], answer: [1], type: 1 }]

/** A page that is loaded anew. */
async function openPage({ student = 7, lesson = 5, inClass = true, window = 'a' } = {}): Promise<Exam> {
  // It must be set before restore(), which compares it with the window in the kept paper. The
  // fresh Pinia makes sure that nothing comes back except through the store.
  here.window = window
  setActivePinia(createPinia())
  useRootStore().user.id = student
  const { connection, exam } = openClassPage('scratch')
  connection.take({ study_schedule: { id: lesson } as never, room_id: 20 })
  // The lesson is known either way, as it is after class. The room has to be set before restore(),
  // which reads inClass at its start.
  if (inClass) connection.roomId = 20
  await exam.restore()
  return exam
}

/** In class, with an answer given. */
async function sitExam(): Promise<Exam> {
  const exam = await openPage()
  // The teacher comes first, because begin() copies the teacher's id into the paper. The 3 given
  // to begin() is the sequence number of the message.
  exam.connection.setTeacher({ id: 3, name: '' })
  await exam.begin(3)
  exam.paper!.items = items
  // The deep watcher and the write behind it run asynchronously. Without this turn the next page
  // could read the store before the answers are in it.
  await vi.advanceTimersByTimeAsync(0)
  return exam
}

const sent = vi.fn()

beforeEach(() => {
  disk.clear()
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => Response.json([]))
  vi.spyOn($Ajax, 'PostExamination').mockResolvedValue(undefined as never)
  vi.spyOn($Ajax, 'SendBatchSendMsg').mockImplementation(async body => sent(body))
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

// The paper is kept by student 7 in window a for lesson 5. In class only the lesson is compared,
// so window b gets it back and lesson 6 does not. After class it is the other way round. Student 8
// looks under another key and finds nothing.
test.each<[string, Parameters<typeof openPage>[0], isBack: boolean]>([
  ['in class', {}, true],
  ['in class, in another window', { window: 'b' }, true],
  ['in the next class', { lesson: 6 }, false],
  ['after class, when the next lesson is known', { inClass: false, lesson: 6 }, true],
  ['after class, in another window', { inClass: false, window: 'b' }, false],
  ['to another child', { student: 8 }, false],
  ['to another child after class', { student: 8, inClass: false }, false],
])('an exam that is still open comes back %s: %o', async (_name, place, isBack) => {
  await sitExam()
  expect((await openPage(place)).paper?.items).toEqual(isBack ? items : undefined)
})

test('an exam outlives that of a sister at the same computer', async () => {
  await sitExam()
  const hers = await openPage({ student: 8, lesson: 6 })
  // This writes under "paper 8" and leaves "paper 7" as it was, so the last page still finds the
  // first child's answers.
  await hers.begin(4)
  await vi.advanceTimersByTimeAsync(0)
  expect((await openPage()).paper?.items).toEqual(items)
})

test('what is handed in after class belongs to the lesson of the paper, and its teacher hears of it', async () => {
  await sitExam()
  // Beginning the exam sends a notice too. Only what handIn() sends is to be counted.
  sent.mockClear()
  // This page knows lesson 6, but the answers must go out with the 5 kept in the paper. The
  // teacher is taken from the paper as well, since this page was never told of one.
  await (await openPage({ inClass: false, lesson: 6 })).handIn()
  expect($Ajax.PostExamination).toHaveBeenCalledExactlyOnceWith({ study_schedule_id: 5, items })
  expect(sent).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ toId: [3] }))
  // The watcher has to store the moment of handing in first. After class a paper with that moment
  // set is not brought back.
  await vi.advanceTimersByTimeAsync(0)
  expect((await openPage({ inClass: false })).paper).toBeNull()
})

test('after class the window closes over an open exam only when the child lets it go, as it goes to another class', async () => {
  const exam = await sitExam()
  // In class the paper comes back to any window, so the child is not asked at all.
  expect(await exam.mayGo()).toBe(true)
  // It is not awaited yet: the promise waits for the box, which is answered in the next line.
  const goes = exam.mayGo(true)
  boxQueue.cancel()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await goes).toBe(false)
  exam.connection.leave()
  const { room } = useClass()
  const answer = async (how: 'confirm' | 'cancel') => {
    // Also when the window is to make room for another student.
    const asked = [room.studentMayChange(), exam.mayGo()]
    expect(box.value.request?.msg).toContain('答案就没有了')
    boxQueue[how]()
    await vi.advanceTimersByTimeAsync(1000)
    return Promise.all(asked)
  }
  expect(await answer('cancel')).toEqual([false, false])
  expect((await openPage({ inClass: false })).paper).not.toBeNull()
  // There the next question, about the open work, can still keep the window open.
  vi.stubGlobal('tavomiDesktop', {})
  // In the application the paper stays in the store even after a yes, because the window may still
  // remain open. In a browser, as below, the same yes removes it.
  expect(await answer('confirm')).toEqual([true, false])
  vi.unstubAllGlobals()
  expect((await openPage({ inClass: false })).paper).not.toBeNull()
  expect(await answer('confirm')).toEqual([true, false])
  expect((await openPage({ inClass: false })).paper).toBeNull()
})
