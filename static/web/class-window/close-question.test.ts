// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loginLayer } from '../shell/entry/sign-in-again'
import { box, boxQueue } from '../shell/services/message-box'
import { closeAfterQuestion } from './close-question'
import type { IdeHandle } from './ide-adapter'
import { studentMayChange } from './student-change'

const closeWindow = vi.fn()
const saveProjectOnProgress = vi.fn()
const clearLocalProject = vi.fn(async () => {})
const saveLocalProject = vi.fn(async () => {})
const ide = { saveProjectOnProgress, clearLocalProject, saveLocalProject } as unknown as IdeHandle

beforeEach(() => {
  vi.useFakeTimers()
  // `keepForClass` looks for this global before it tries `saveOwn`, so the stub selects the
  // desktop path as well as catching the close.
  vi.stubGlobal('tavomiDesktop', { closeWindow, send() {}, setGlobal() {} })
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

/**
 * Undefined once no question is showing, which is how the tests see that the last answer has ended
 * the dialogue.
 */
const title = () => (box.value.visible ? box.value.request?.title : undefined)
type Answer = 'confirm' | 'cancel' | 'close'

// Answers are given in order, each to the question showing at that moment. `keeps` counts copies
// on this computer, made here when the service has refused and the student gives up.
test.each<[string, Answer[], { saves: number; closes: number; keeps?: number }]>([
  ['saves and closes', ['confirm'], { saves: 1, closes: 1 }],
  ['closes without saving', ['cancel'], { saves: 0, closes: 1 }],
  ['stays', ['close'], { saves: 0, closes: 0 }],
  ['tries again after a failure', ['confirm', 'confirm'], { saves: 2, closes: 1 }],
  ['gives up after a failure', ['confirm', 'cancel'], { saves: 1, closes: 1, keeps: 1 }],
  ['stays after a failure', ['confirm', 'close'], { saves: 1, closes: 0 }],
])('a student who wants to close %s', async (_name, answers, { saves, closes, keeps = 0 }) => {
  // A second answer needs a second question, and that comes up only when the first save fails. The
  // refusal holds for one call, so a retry succeeds.
  if (answers.length > 1) saveProjectOnProgress.mockRejectedValueOnce(new Error('Network Error'))
  closeAfterQuestion(ide)
  // Closing twice must ask once: the second call finds `asking` set and returns. Otherwise another
  // question would still be waiting when the title is checked at the end.
  closeAfterQuestion(ide)
  expect(title()).toBe('退出创作平台')
  for (const answer of answers) {
    boxQueue[answer]()
    await vi.advanceTimersByTimeAsync(600)
  }
  expect(title()).toBeUndefined()
  expect(saveProjectOnProgress).toHaveBeenCalledTimes(saves)
  expect(closeWindow).toHaveBeenCalledTimes(closes)
  expect(saveLocalProject).toHaveBeenCalledTimes(keeps)
  // The local copy is removed when the work is settled and kept when it is not, so each close does
  // exactly one of the two. Giving up after a failure has one close and one copy, hence 1 - 1 = 0
  // removals.
  expect(clearLocalProject).toHaveBeenCalledTimes(closes - keeps)
})

test('work that neither the service nor the computer takes goes only when the student lets it', async () => {
  saveProjectOnProgress.mockRejectedValue(new Error('Network Error'))
  saveLocalProject.mockRejectedValue(new Error('disk full'))
  // The count is of the whole test, as mocks are cleared only between tests: 0 after the refusal,
  // 1 after the consent, and still 1 under the login page.
  const close = async (...answers: Answer[]) => {
    closeAfterQuestion(ide)
    for (const answer of answers) {
      boxQueue[answer]()
      await vi.advanceTimersByTimeAsync(600)
    }
    return closeWindow.mock.calls.length
  }
  // Three questions follow each other: whether to save, what to do after the service has failed,
  // and, since the disk is full too, whether the work may go. Only the last answer differs between
  // this call and the next.
  expect(await close('confirm', 'cancel', 'cancel')).toBe(0)
  expect(await close('confirm', 'cancel', 'confirm')).toBe(1)
  // Under the login page nobody could answer.
  loginLayer.open = true
  expect(await close()).toBe(1)
  loginLayer.open = false
  // `clearAllMocks` forgets calls but leaves implementations in place, so these lasting refusals
  // would reach the tests below.
  saveProjectOnProgress.mockReset()
  saveLocalProject.mockReset()
})

test.each<[string, Answer[], { keeps: number; closes: number }]>([
  ['stays', ['cancel'], { keeps: 0, closes: 0 }],
  ['goes', ['confirm'], { keeps: 1, closes: 1 }],
  ['tries again after a failure', ['confirm', 'confirm'], { keeps: 2, closes: 1 }],
  ['gives up after a failure', ['confirm', 'cancel', 'confirm'], { keeps: 1, closes: 1 }],
  ['thinks again after a failure', ['confirm', 'cancel', 'cancel'], { keeps: 1, closes: 0 }],
  ['stays after a failure', ['confirm', 'close'], { keeps: 1, closes: 0 }],
])('a student who wants to leave a class %s', async (_name, answers, { keeps, closes }) => {
  // Both places have to fail for a second question, because `keepForClass` turns to the service
  // when the disk refuses.
  if (answers.length > 1) {
    saveLocalProject.mockRejectedValueOnce(new Error('disk full'))
    saveProjectOnProgress.mockRejectedValueOnce(new Error('Network Error'))
  }
  const quitClass = vi.fn(async () => {})
  closeAfterQuestion(ide, { inClass: true, quitClass })
  expect(title()).toBe('退出课堂')
  for (const answer of answers) {
    boxQueue[answer]()
    // After a successful save `leaveClass` shows its message for 1000 ms before it quits the
    // class; a shorter step would end before `quitClass`.
    await vi.advanceTimersByTimeAsync(1100)
  }
  expect(title()).toBeUndefined()
  expect(saveLocalProject).toHaveBeenCalledTimes(keeps)
  expect(quitClass).toHaveBeenCalledTimes(closes)
  expect(closeWindow).toHaveBeenCalledTimes(closes)
  // The one call is the fallback of the first attempt. A retry finds room on the disk again and
  // does not need the service.
  expect(saveProjectOnProgress).toHaveBeenCalledTimes(answers.length > 1 ? 1 : 0)
  expect(clearLocalProject).not.toHaveBeenCalled()
})

test('a student leaves a class on a full computer: the service has the work, and nothing older is left', async () => {
  saveLocalProject.mockRejectedValueOnce(new Error('disk full'))
  // Removing the older copy may fail as well; that error is swallowed and must not hold the window
  // open.
  clearLocalProject.mockRejectedValueOnce(new Error('disk full'))
  closeAfterQuestion(ide, { inClass: true, quitClass: async () => {} })
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(1100)
  for (const done of [saveProjectOnProgress, clearLocalProject, closeWindow])
    expect(done).toHaveBeenCalledOnce()
})

const inClass = { inClass: true, quitClass: async () => {} }

// `test.for` hands over each row as one array, where `test.each` spreads it, so the callback
// destructures its first parameter.
test.for<[string, Answer, 'arrives' | 'fails' | 'is silent', typeof inClass | undefined, object]>([
  ['is saved: it goes as it is', 'confirm', 'arrives', undefined, { saves: 0, keeps: 0 }],
  ['is to be saved, and fails: it is sent again', 'confirm', 'fails', undefined, { saves: 1, keeps: 0 }],
  ['is not to be saved: it was sent before that', 'cancel', 'arrives', undefined, { saves: 0, keeps: 0 }],
  ['is not to be saved, and fails: it stays here', 'cancel', 'fails', undefined, { saves: 0, keeps: 1 }],
  ['is not to be saved, and nobody answers', 'cancel', 'is silent', undefined, { saves: 0, keeps: 1 }],
  ['is in class', 'confirm', 'arrives', inClass, { saves: 0, keeps: 1 }],
] as const)('work that is on its way when the window closes %s', async ([, answer, end, place, counts]) => {
  const openProject = { unsaved: true }
  // The promise resolves after 8 s both when the work arrives and when it fails; just `unsaved`
  // tells the two apart. In the silent row it stays pending for good.
  const sending = new Promise<void>(done => {
    if (end !== 'is silent') setTimeout(done, 8000)
  }).then(() => void (openProject.unsaved = end !== 'arrives'))
  saveProjectOnProgress.mockResolvedValue(undefined)
  closeAfterQuestion({ ...ide, sending, openProject } as IdeHandle, place)
  boxQueue[answer]()
  // At 7 s the sending is still under way and the window has to wait. By 16.5 s it must have
  // closed in every row, even where no answer came.
  await vi.advanceTimersByTimeAsync(7000)
  expect(closeWindow).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(9500)
  expect(closeWindow).toHaveBeenCalledOnce()
  const [saves, keeps] = [saveProjectOnProgress, saveLocalProject].map(({ mock }) => mock.calls.length)
  expect({ saves, keeps }).toEqual(counts)
})

test('a homework that is handed in as it was saved arrives before another student signs in', async () => {
  const sending = new Promise(done => setTimeout(done, 8000))
  const changes = vi.fn()
  // Nothing is unsaved here, yet the change has to wait for the sending that ends at 8 s.
  studentMayChange({ ...ide, sending, openProject: { unsaved: false } } as IdeHandle, false).then(changes)
  await vi.advanceTimersByTimeAsync(7000)
  expect(changes).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(changes).toHaveBeenCalledWith(true)
})

test.for([
  ['the web site', false, ['keep', 'show own', 'save', 'keep']],
  ['the application', true, ['keep']],
] as const)('what was made in class on a page of %s', async ([, tavomiRelay, steps]) => {
  vi.stubGlobal('tavomiRelay', tavomiRelay)
  const done: string[] = []
  // Records the order of the calls. `unsaved` stays true throughout, so `saveOwn` goes on to the
  // service and then keeps a second copy; with the relay it is not entered at all.
  const step = (name: string) => async () => void done.push(name)
  const work = {
    openProject: { unsaved: true },
    saveLocalProject: step('keep'),
    showOriginal: step('show own'),
    saveProjectOnProgress: step('save'),
    clearLocalProject: step('clear'),
  }
  closeAfterQuestion(work, inClass)
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(1100)
  expect(done).toEqual(steps)
})
