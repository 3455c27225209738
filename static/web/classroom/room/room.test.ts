// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { IdeHandle } from '../../class-window/ide-adapter'
import { openLessonProject } from '../../class-window/open-lesson-project'
import { askBeforeClosing } from '../../shell/desktop-window'
import { cover } from '../../shell/services/loading-cover'
import { box, boxQueue } from '../../shell/services/message-box'
import { offlineStore } from '../../shell/services/offline-store'
import { RaiseHandState } from '../../shell/vocabulary/classroom'
import { openClassPage } from '../class-owners'
import type { ClassOwners } from '../use-class'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

const start = new Date('2026-03-04T10:00:00Z')
let page: ClassOwners

// The film keeps its place in localStorage, so a test would otherwise find what the one before it
// has left.
beforeEach(() => {
  vi.useFakeTimers({ now: start })
  localStorage.clear()
  setActivePinia(createPinia())
  page = openClassPage('scratch')
})
afterEach(() => void vi.useRealTimers())

test('the lesson’s video goes on where it was, in the same class only', () => {
  page.film.setPlace({ id: 'a', currentTime: 30 })
  expect(localStorage.getItem('classVideoInfo')).toBeNull()
  // A missing time must not wipe out the 30 seconds that were set before.
  page.film.setPlace({ data: { type: 'VIDEO', pauses: [] }, currentTime: undefined, end: true })
  expect(page.film.place).toMatchObject({ currentTime: 30, end: true })

  // The page of b comes first: it starts at 0 and must leave alone what is kept of a, which then
  // goes on at 30.
  for (const [id, currentTime] of [
    ['b', 0],
    ['a', 30],
  ] as const) {
    const { film } = openClassPage('scratch')
    film.setPlace({ id })
    film.restore()
    expect(film.place).toMatchObject({ id, currentTime })
  }
})

test('a question has its time and its place among the pauses', async () => {
  const sendVideoInfo = vi.fn()
  page.connection.socket.sendVideoInfo = sendVideoInfo
  // The times are texts. As numbers 30 comes before 200, so question 2 is the first pause and
  // question 1 the second; compared as texts it would be the other way round. Question 9 is at no
  // pause and gets 0.
  const pauses = [
    { pause_time: '200', question_id: 1 },
    { pause_time: '30', question_id: 2 },
  ]
  page.film.setPlace({ data: { type: 'VIDEO', pauses } })
  const over = vi.fn()
  const ask = (id: number, time_limit?: number) => {
    page.film.ask({ id, time_limit })
    page.questions.timer!.countDownOver.then(() => over(id))
    return page.questions.timer!.index
  }
  expect([ask(1, 3), ask(9), ask(2, 3)]).toEqual([2, 0, 1])
  await vi.advanceTimersByTimeAsync(2900)
  expect(page.questions.timer!.countDown).toBeCloseTo(0.1)
  expect(over).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(100)
  // Questions 1 and 2 both had three seconds, but only the last one asked reports its end: asking
  // anew drops the timer before it.
  expect(over.mock.calls).toEqual([[2]])
  expect(sendVideoInfo).toHaveBeenLastCalledWith({ questionId: 2 })
})

test('who waits with the hand up sees for how long', () => {
  const { people, steering } = page
  // The hand went up five seconds before the page's clock, in seconds. The first status does not
  // say that it is up, so nothing is counted; two seconds after the second it is 5 + 2 = 7.
  const raiseHandTime = start.getTime() / 1000 - 5
  steering.take({ studentStatus: { version: 1, raiseHandTime } })
  expect(people.hand.seconds).toBe(0)
  steering.take({ studentStatus: { version: 2, raiseHandTime, raiseHandStatus: RaiseHandState.start } })
  vi.advanceTimersByTime(2000)
  expect(people.hand.seconds).toBe(7)
})

test('the work begins under the last of the cover, unless a kept project will take its place', async () => {
  const none: [string, unknown][] = []
  // After a reload on a slow computer it takes seconds until that is known.
  const unknown = new Promise<typeof none>(() => {})
  // Only an answer that is surely empty lets the cover lift by itself. A kept project and an
  // answer that never comes both leave it down after five seconds, until uncover takes it away.
  for (const entries of [none, [['projectData', {}]] as typeof none, unknown]) {
    vi.spyOn(offlineStore, 'entries').mockReturnValueOnce(Promise.resolve(entries) as never)
    const kept = entries !== none
    const { work, room } = openClassPage('scratch')
    void room.open('scratch')
    await vi.advanceTimersByTimeAsync(0)
    expect(work.lifts).toBe(false)
    void work.finishLoading()
    expect(work).toMatchObject({ isCovered: true, lifts: !kept })
    await vi.advanceTimersByTimeAsync(5000)
    expect(work.isCovered).toBe(kept)
    work.uncover()
    expect(work.isCovered).toBe(false)
  }
})

// The fake clock stands still between the calls, so both addresses get the same time. It follows a
// question mark when the address has no query yet, and an ampersand when it has one.
test('a project of the lesson comes fresh, whatever its address looks like', async () => {
  const loadProject = vi.fn(async () => {})
  page.work.ide = { loadProject } as unknown as IdeHandle
  await expect(page.work.loadProject('')).rejects.toThrow('url为空')
  await page.work.loadProject('http://files/a.sb3')
  await page.work.loadProject('http://files/a.sb3?v=1')
  const fresh = `t=${start.getTime()}`
  expect(loadProject.mock.calls.map(([url]: unknown[]) => url)).toEqual([
    `http://files/a.sb3?${fresh}`,
    `http://files/a.sb3?v=1&${fresh}`,
  ])
})

// The work is kept only when the sending is through, after 10 seconds. The first try fails and the
// student is asked; the confirm starts a second one of 20 seconds. After 19 of them the cover
// still stands and nothing is reloaded, after 21 the page goes.
test('the page is loaded anew once what is handed in has arrived and the open work is kept, however long that takes', async () => {
  const reload = vi.fn()
  vi.stubGlobal('location', { reload })
  const sending = new Promise(done => setTimeout(done, 10_000))
  const saveLocalProject = vi
    .fn(() => new Promise(done => setTimeout(done, 20_000)))
    .mockRejectedValueOnce(new Error('full'))
  page.work.ide = { sending, saveLocalProject } as unknown as IdeHandle
  void page.room.reload()
  await vi.advanceTimersByTimeAsync(9000)
  expect(saveLocalProject).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(box.value.request?.title).toBe('保存失败')
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(19_000)
  expect(cover.visible).toBe(true)
  expect(reload).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2000)
  expect(reload).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
})

test('a voice note that is being spoken is sent before the page goes, if that is soon', async () => {
  // The logout never settles, so each reload stops there; its calls show when the wait for the
  // last word was over.
  const logout = vi.spyOn(page.connection.messages, 'logout').mockReturnValue(new Promise(() => {}))
  let sent = () => {}
  const finish = vi.fn(() => new Promise<void>(done => (sent = done)))
  page.chat.notes.add(finish)
  const waitsFor = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds)
    return [finish.mock.calls.length, logout.mock.calls.length]
  }
  void page.room.reload()
  expect(await waitsFor(1000)).toEqual([1, 0])
  expect(cover.visible).toBe(true)
  sent()
  expect(await waitsFor(0)).toEqual([1, 1])
  // This time nobody sends the note. The room waits lastWordLimit, 5000 milliseconds: at 4900
  // there is no second logout yet, at 5000 there is.
  void page.room.reload()
  expect(await waitsFor(4900)).toEqual([2, 1])
  expect(await waitsFor(100)).toEqual([2, 2])
})

test('a project of the lesson takes nothing from the student: the latest of the open one is set aside first', async () => {
  const steps: string[] = []
  let open = '我的画'
  // The name is read when the step runs, not when it is made, so the list shows which project was
  // open at each step.
  const step = (name: string) => vi.fn(async () => void steps.push(`${name} ${open}`))
  const loadProject = async () => {
    open = '老师的例子'
  }
  const [saveLocalProject, leaveLocalProject] = [step('keep'), step('leave for')]
  const makeRoom = () => saveLocalProject().then(() => true)
  const ide = { loadProject, makeRoom, saveLocalProject, leaveLocalProject }
  page.work.ide = ide as unknown as IdeHandle
  expect(await openLessonProject(page.work, 'http://files/a.sb3', {})).toBe(true)
  expect(steps).toEqual(['keep 我的画', 'leave for 老师的例子', 'keep 老师的例子'])
})

test('whoever enters elsewhere leaves this window by its own question', async () => {
  // An empty object is enough: the room asks to close the window only where the desktop bridge is
  // there.
  vi.stubGlobal('tavomiDesktop', {})
  vi.spyOn(page.room, 'leaveClass').mockResolvedValue()
  const question = vi.fn()
  askBeforeClosing(question, async () => true)
  page.connection.messages.events.emit('kickedOut')
  await vi.advanceTimersByTimeAsync(1000)
  expect(box.value.request?.msg).toBe('账号在其他地方登录，请关闭页面')
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(1000)
  expect(question).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
})

test('what is open when the class ends stays kept, and is kept once more when the traces of the class have gone', async () => {
  const steps: string[] = []
  const step = (name: string) => async () => void steps.push(name)
  // clearLocalProject is here so that a call of it would show up in the steps; the expected list
  // has none.
  const ide = { clearLocalProject: step('clear'), keepAsItIs: step('keep') }
  page.work.ide = ide as unknown as IdeHandle
  vi.spyOn(offlineStore, 'getItem').mockResolvedValue(undefined)
  vi.spyOn(offlineStore, 'entries').mockImplementation(async () => {
    steps.push('clear the class')
    return []
  })
  await page.room.leaveClass()
  expect(steps).toEqual(['clear the class', 'keep'])
})
