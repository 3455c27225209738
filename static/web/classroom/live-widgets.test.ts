// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type App, createApp, h, nextTick } from 'vue'
import { SnapshotStatus } from '#common/school/class-socket'
import type { LastSubmit } from '#common/school/work'
import { $Ajax } from '../shell/server-api'
import { $EventBus } from '../shell/services/event-bus'
import { useRootStore } from '../shell/stores/root'
import { useScratchStore } from '../shell/stores/scratch'
import { RaiseHandState } from '../shell/vocabulary/classroom'
import { classOverlays } from './class-overlays'
import type { ClassWidget } from './class-pages'
import { liveWidgets, wisdomInBlocks, wisdomInRobot } from './live-widgets'
import Exam from './panels/exam/Exam.vue'
import { paper } from './panels/exam/exam-paper'
import LastProjectPublish from './panels/overlays/LastProjectPublish.vue'
import { ScratchController } from './runtime/scratch-controller'
import { ClassSocket } from './runtime/socket/class-socket'
import WidgetList from './WidgetList.vue'

// Vitest hoists this above the imports, so the widgets get an empty router instead of the real
// one.
vi.mock('../shell/router', () => ({ WebRouter: {} }))

let app: App
let controller: ScratchController

/**
 * Mounting renders synchronously, so the text of the first render can be returned without waiting
 * for a tick.
 */
function show(widgets: readonly ClassWidget[]): string {
  app = createApp(() => h(WidgetList, { widgets }))
  app.mount(document.body.appendChild(document.createElement('div')))
  return shown()
}
/**
 * Reads the whole body, so whatever a widget teleports out of its mount point counts too.
 */
const shown = () => document.body.textContent!.trim()

beforeEach(() => {
  // Stores used outside a component need an active Pinia, so this comes before any store call; a
  // new one for each test drops the old state.
  setActivePinia(createPinia())
  controller = new ScratchController()
  controller.socket = new ClassSocket(controller)
  controller.loading.mask = false
  useScratchStore().SET_SCRATCH_CONTROLLER(controller)
  useScratchStore().SET_IN_CLASS(true)
})
afterEach(() => {
  app.unmount()
  controller.release()
  document.body.replaceChildren()
  // The tests share one jsdom window, so an address or stored key left by one row would reach the
  // next.
  history.replaceState(null, '', '/')
  localStorage.clear()
})

const onTop = { teacherCameraSetTopStatus: true }
// The hand shows only in the rows with the camera on top, and there not after a cancel; the
// homework button needs no camera. A wait of 65 seconds reads 00:01:05.
test.each<[Partial<ScratchController>, string]>([
  [{ raiseHandStatus: RaiseHandState.disconnect }, ''],
  [{ ...onTop, raiseHandStatus: RaiseHandState.disconnect }, '举手'],
  [{ ...onTop, raiseHandStatus: RaiseHandState.disconnect, prohibitRaiseHandStatus: true }, '老师已关闭'],
  [{ ...onTop, raiseHandStatus: RaiseHandState.start, raiseHandTime: 65 }, '已等待 00:01:05'],
  [{ ...onTop, raiseHandStatus: RaiseHandState.connected }, '连麦中'],
  [{ ...onTop, raiseHandStatus: RaiseHandState.cancel }, ''],
  [{ submitHomeworkButton: true }, '提交作业'],
])('around the IDE, with %j: "%s"', (state, text) => {
  Object.assign(controller, state)
  // The exact match also proves that no other widget of the list adds text in that state.
  expect(show(liveWidgets)).toBe(text)
})

test('what the teacher shows, and the hand below it, are there in class only', async () => {
  controller.socket!.ideSocket.scratchInfo.status = SnapshotStatus.synsnapshot
  controller.teacherCameraSetTopStatus = true
  expect(show(liveWidgets)).toContain('老师分享中')
  expect(shown()).toContain('举手')
  useScratchStore().SET_IN_CLASS(false)
  // Vue renders a changed store in its next flush; without this wait the old text would still
  // stand.
  await nextTick()
  expect(shown()).toBe('')
})

test('an exam that has begun outlives its class', () => {
  // Found by its component, not its position, so the order of the overlays may change. Nothing is
  // mounted: the condition is called directly.
  const exam = classOverlays.find(({ component }) => component === Exam)!
  useScratchStore().SET_IN_CLASS(false)
  expect(exam.shows!()).toBe(false)
  const begun = { lesson: 1, sequenceNumber: 1, questions: null, items: [], begun: 0, finished: null }
  paper.value = { ...begun, visible: true }
  expect(exam.shows!()).toBe(true)
  // The paper lives in its module, not in the store, so a new Pinia would not clear it.
  paper.value = null
})

// For the blocks widget, being in class, a project in the query or a homework in the hash is each
// enough to hide it. The robot widget follows the flag that the address ending in "opened"
// switches on below.
test.each<[string, boolean, ClassWidget, boolean]>([
  ['/', false, wisdomInBlocks, true],
  ['/', true, wisdomInBlocks, false],
  ['/?project_id=7', false, wisdomInBlocks, false],
  ['/#/scratch?homeworkId=7', false, wisdomInBlocks, false],
  ['/', false, wisdomInRobot, false],
  ['/?opened', false, wisdomInRobot, true],
])('recorded lessons at %s, in class %s', (address, inClass, widget, there) => {
  history.replaceState(null, '', address)
  useRootStore().setIsWisdom(address.endsWith('opened'))
  useScratchStore().SET_IN_CLASS(inClass)
  expect(show([widget]).includes('趣味课堂')).toBe(there)
})

test.each<[string, LastSubmit | Error, object, boolean]>([
  ['an unpublished work', { has_issued: false }, {}, true],
  ['a published one', { has_issued: true }, {}, false],
  ['one of which nothing is known', {}, {}, false],
  ['no answer', new Error('away'), {}, false],
  ['a robot', { has_issued: false }, { classType: 'rovik' }, false],
  ['a Python program', { has_issued: false }, { classType: 'python' }, false],
  ['an open task', { has_issued: false }, { submitHomeworkButton: true }, false],
])('after the lesson’s video the card for %s', async (_what, last, state, there) => {
  Object.assign(controller, state)
  vi.spyOn($Ajax, 'GetLastSubmit').mockImplementation(async () => {
    // Thrown inside an async function, this becomes a rejected promise, as a failed request would
    // give.
    if (last instanceof Error) throw last
    // The row's fields are spread last, so an empty row leaves has_issued undefined, which must
    // not count as unpublished.
    return { code: 0, data: { project: { id: 1, name: '船' }, ...last } }
  })
  // Mounted before the event goes out, for a listener added later would miss it.
  show([{ component: LastProjectPublish }])
  $EventBus.emit('scratch:getLastSubmit')
  // A timer runs after the pending promise callbacks, so the mocked answer and the render that
  // follows it are done by then.
  await new Promise(done => setTimeout(done))
  expect(shown().includes('发布作品')).toBe(there)
  // Checked in every row, but it tells most in the first, where the card was there and has to go.
  controller.roomStatus.roundtableVisible = true
  await nextTick()
  expect(shown()).not.toContain('发布作品')
})
