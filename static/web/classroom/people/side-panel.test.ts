// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type App, type Component, createApp, nextTick } from 'vue'
import { type DragMode, within } from '../../class-window/drag/drag-bounds'
import { starsComing } from '../../class-window/praise/praise'
import { useRootStore } from '../../shell/stores/root'
import { ClassModel } from '../../shell/vocabulary/classroom'
import { openClassPage } from '../class-owners'
import CameraViews from '../media/CameraViews.vue'
import { useOwnCamera } from '../media/own-camera'
import { seesEnlarged } from '../media/seen-pictures'
import type { ClassOwners } from '../use-class'
import StarTotal from './StarTotal.vue'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let page: ClassOwners
let app: App

// Timers are faked before the page opens, so that those it starts obey the test's clock too.
beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useRootStore().setUser({ id: 1 })
  page = openClassPage('scratch')
  page.people.init()
})
afterEach(() => {
  app?.unmount()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * The app is kept in `app` so that afterEach can unmount it, even when an expectation has failed.
 */
function show(component: Component): HTMLElement {
  const place = document.createElement('div')
  app = createApp(component)
  app.mount(place)
  return place
}

/** The own camera: each request waits until the test answers it. */
function stubCamera() {
  // One entry for each call of getUserMedia, in order, so the length tells how often the camera
  // was asked for. A test may answer an entry late, even after unmounting.
  const requests: { resolve(stream: MediaStream): void; reject(reason: Error): void }[] = []
  const getUserMedia = () => new Promise<MediaStream>((resolve, reject) => requests.push({ resolve, reject }))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia }, userAgent: '', platform: '' })
  const stop = vi.fn()
  const stream = { getTracks: () => [{ stop }] } as unknown as MediaStream
  return { requests, stream, stop }
}

/**
 * Draws nothing: useOwnCamera() gets a component to live in, so that unmounting the app ends it.
 */
const panel = {
  setup() {
    useOwnCamera()
    return () => null
  },
}

test('who saves energy still sees what the teacher sees of the own camera, and no shared screen', async () => {
  // jsdom has no MediaStream and does not implement play(), so both are replaced before the
  // pictures are mounted.
  vi.stubGlobal('MediaStream', EventTarget)
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const { media } = page
  const localStream = { getVideoTrack: () => ({}) }
  media.webrtc = { trtcModel: 'web', localStream, destroy: async () => {} } as never
  const root = show(CameraViews)
  const isSeen = async (change: () => unknown) => {
    change()
    await nextTick()
    return root.querySelector('[title="本地摄像头"]') !== null
  }
  // The changes add up: efficientMode is still on when the shared screen comes, and it is the
  // latter that hides the picture.
  expect([
    await isSeen(() => (useRootStore().efficientMode = true)),
    await isSeen(() => (media.inScreenshare = true)),
  ]).toEqual([true, false])
})

test('the own camera is tried again until the panel has gone, and closed with it', async () => {
  const { requests, stream, stop } = stubCamera()
  page.media.deviceStatus.auto_check_camera = true
  show(panel)
  page.media.events.emit('cameraFree')
  // The refusal is answered by a second request within five seconds, without another cameraFree.
  requests[0]!.reject(new Error('in use'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(requests).toHaveLength(2)
  requests[1]!.resolve(stream)
  await vi.advanceTimersByTimeAsync(0)
  expect(page.people.localStudent?.videoStream).toStrictEqual(stream)
  // A camera that is free again is opened anew: the stream in use is stopped, and a third request
  // waits.
  page.media.events.emit('cameraFree')
  expect(stop).toHaveBeenCalled()
  // Cleared so that the count at the end starts here. The one stop expected there belongs to the
  // stream that arrives after unmounting, and ten more seconds bring no fourth request.
  stop.mockClear()
  app.unmount()
  // It comes when nobody wants it any more.
  requests[2]!.resolve(stream)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([requests.length, stop.mock.calls.length]).toEqual([3, 1])
})

test.for<[string, () => void]>([
  ['a class of voices', () => (page.steering.classModel = ClassModel.audio)],
  ['an overloaded computer', () => (useRootStore().efficientMode = true)],
  ['no device', () => (page.media.deviceStatus.auto_check_camera = false)],
])('%s opens no camera', ([, prepare]) => {
  const { requests } = stubCamera()
  page.media.deviceStatus.auto_check_camera = true
  // Runs after the device has been switched on, so each case takes away one condition, and the
  // last can switch the device off again.
  prepare()
  show(panel)
  page.media.events.emit('cameraFree')
  expect(requests).toEqual([])
})

test.for<[string, () => unknown, boolean]>([
  ['the teacher', () => {}, true],
  ['the teacher, with voices only', () => (page.steering.classModel = ClassModel.audio), false],
  ['the teacher, who is pinned', () => (page.steering.teacherCameraSetTopStatus = true), false],
  ['the teacher, whose screen is shown', () => (page.steering.roomStatus.screenShareList = [1]), false],
  ['the teacher, before a question', () => void page.questions.announce(), false],
  [
    'the teacher, beside a question',
    () => page.questions.ask({ id: 1, type: 'DANXUAN' }, { index: 1 }),
    false,
  ],
  ['the teacher, beside a task', () => (page.work.hasTask = true), false],
  ['the own picture', () => (page.media.enlarged.kind = 'local'), true],
  [
    'the own picture, without a camera',
    () => {
      page.media.enlarged.kind = 'local'
      page.people.localStudent!.videoStream = null
    },
    false,
  ],
])('an enlarged picture has a window only as long as it is seen there: %s', ([, change, seen]) => {
  // The teacher must be known before init(), or there is no teacher among the members to give a
  // picture to.
  page.connection.setTeacher({ id: 301, name: '小鹿老师' })
  page.people.init()
  const { teacher, localStudent } = page.people
  Object.assign(teacher!, { webRtcVideoStatus: true, videoStream: {} })
  Object.assign(localStudent!, { videoStream: {} })
  // Each case starts from an enlarged teacher with a running picture, and `change` alters that.
  // The two cases with the own picture therefore switch `kind` themselves.
  page.media.enlarged.kind = 'teacher'
  change()
  expect(seesEnlarged(page)).toBe(seen)
  page.media.enlarged.kind = undefined
})

test('stars are counted when they arrive, and only the last reward goes on', async () => {
  const { stars } = page.people
  let version = 0
  const tell = (count: number) => stars.take(count, ++version)
  tell(3)
  const counter = show(StarTotal)
  const number = () => counter.querySelector('b')!.textContent
  // The second reward starts 100 ms after the first. The number goes from 3 to 8 at 500 ms and is
  // 10 by 800 ms, when only the second callback has run: the first reward doesn't go on once
  // another has followed.
  const done = [vi.fn(), vi.fn()]
  void stars.fly(5, null, done[0])
  await vi.advanceTimersByTimeAsync(100)
  void stars.fly(2, null, done[1])
  await vi.advanceTimersByTimeAsync(390)
  expect(number()).toBe('3')
  await vi.advanceTimersByTimeAsync(10)
  expect(number()).toBe('8')
  await vi.advanceTimersByTimeAsync(300)
  expect([number(), ...done.map(call => call.mock.calls.length)]).toEqual(['10', 0, 1])
  tell(20)
  stars.settle()
  await vi.advanceTimersByTimeAsync(0)
  expect(number()).toBe('20')
  // Of these nothing is shown here.
  tell(22)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(number()).toBe('22')
  // On a dead line their praise comes late: they count already. The next ones don't.
  void stars.fly(2, null)
  await vi.advanceTimersByTimeAsync(500)
  expect(number()).toBe('22')
  // Here the server's number comes just before the flight. The two stars are counted once, giving
  // 24 and not 26.
  tell(24)
  void stars.fly(2, null)
  await vi.advanceTimersByTimeAsync(500)
  expect(number()).toBe('24')
  // What is still to fly here counts once.
  tell(26)
  // While this is set, the server's 26 is held back even for 15 seconds. The flight then brings
  // the number to 26, not 28.
  starsComing.work = true
  await vi.advanceTimersByTimeAsync(15_000)
  expect(number()).toBe('24')
  starsComing.work = false
  void stars.fly(2, null)
  await vi.advanceTimersByTimeAsync(500)
  expect(number()).toBe('26')
})

test('on a slow line stars stay until the server has told of them', async () => {
  const { stars } = page.people
  stars.take(0, 4)
  const counter = show(StarTotal)
  const number = () => counter.querySelector('b')!.textContent
  // The server still says 0, yet the three flown stars stay for 30 seconds. Its next number, 2,
  // then replaces them and isn't added to them.
  void stars.fly(3, null)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(number()).toBe('3')
  stars.take(2, 5)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(number()).toBe('2')
})

// For this box 'normal' ends at 0 and at 1000 - 300 = 700, wholly inside. 'limit' ends at -200 and
// 900, where 100 of the box can still be seen. 'free' leaves -900 as it is.
test.for<[DragMode, number, number]>([
  ['normal', -50, 0],
  ['normal', 900, 700],
  ['limit', -900, -200],
  ['limit', 990, 900],
  ['free', -900, -900],
])('a box of 300 in a room of 1000 (%s), moved to %i, stands at %i', ([mode, wanted, place]) => {
  expect(within(mode, wanted, 300, 1000)).toBe(place)
})
