// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Emitter } from '#common/emitter'
import {
  cameraOccupied,
  type DesktopRtc,
  type DesktopRtcEvents,
  reasonRemoved,
} from '#platform/rtc/desktop-library'
import { box, boxQueue } from '../../shell/services/message-box'
import { useSettingStore } from '../../shell/stores/setting'
import { ClassModel } from '../../shell/vocabulary/classroom'
import { DesktopTrtc } from './desktop-trtc'
import type { MediaEvents } from './media-events'

let calls: string[] = []
/**
 * Results of the coming entries, taken from the front. Once the list is empty an entry answers 5,
 * which the wrapper takes as success.
 */
let entries: number[]
let sources: string[]
let events: Emitter<DesktopRtcEvents>
let webrtc: DesktopTrtc

/** Notes every call, with its first plain arguments. */
const library = () =>
  new Proxy({} as DesktopRtc, {
    get: (_, name: string) => {
      // Vue's reactivity looks for flags of this prefix. The recording function below would be a
      // truthy answer to such a question.
      if (name.startsWith('__v_')) return undefined
      if (name === 'on') return events.on.bind(events)
      if (name === 'getCameraDevicesList')
        return () => ['内置摄像头', 'HD Cam'].map(deviceName => ({ deviceId: deviceName, deviceName }))
      if (name === 'getMicDevicesList') return () => []
      if (name === 'getScreenCaptureSources')
        return () => sources.map(sourceName => ({ sourceId: sourceName, sourceName }))
      return (...values: unknown[]) => {
        // Objects are left out, so the screen's rectangle does not appear in the text. The first
        // word stays the method's name, which count relies on.
        calls.push([name, ...values.filter(value => typeof value !== 'object')].join(' '))
        // The answer comes by a timer, after enterRoom has returned, and so waits until the test
        // moves the fake clock.
        if (name === 'enterRoom') setTimeout(() => events.emit('onEnterRoom', entries.shift() ?? 5))
        if (name === 'exitRoom') setTimeout(() => events.emit('onExitRoom', 0))
      }
    },
  })

const controller = {
  events: new Emitter<MediaEvents>(),
  inClass: true,
  inScreenshare: false,
  localScreenId: null,
  classModel: ClassModel.video,
  studentAudioStatus: true,
  deviceStatus: { auto_check_camera: true, auto_check_mic: true },
  autoCheckDevice: async () => {},
  screenshare: async () => new MediaStream(),
  audience: () => [],
  cameraLent: false,
  replaceLentCamera() {},
  takeCameraBack() {},
  programs: { window: null, stop: () => void calls.push('stopStage') },
  taskNeedsCamera: false,
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  document.body.innerHTML = '<div id="localVideo"></div>'
  calls = []
  entries = []
  sources = ['Entire screen']
  events = new Emitter()
  // All tests share this one controller, and the wrapper or a test writes to these fields.
  Object.assign(controller, { inScreenshare: false, localScreenId: null, classModel: ClassModel.video })
  const login = { qim_id: 'u-1', rtc_token: '', webrtc_appid: '1', roomId: 7 }
  webrtc = new DesktopTrtc(login, controller, library())
})
afterEach(() => {
  boxQueue.hide()
  vi.useRealTimers()
})

/**
 * Moves the fake clock and lets promises settle between the timers; with 0 it runs what is already
 * due.
 */
const settle = (time = 0) => vi.advanceTimersByTimeAsync(time)
const count = (name: string) => calls.filter(call => call.split(' ')[0] === name).length

test('it enters, sends, and enters anew when it is told to', async () => {
  webrtc.start()
  await settle(1000)
  expect(webrtc.status).toBe('CONNECTED')
  // The second that has passed equals the pause before the preview, so the preview has just been
  // opened.
  expect([count('enterRoom'), count('startLocalPreview'), count('stopStage')]).toEqual([1, 1, 1])
  await webrtc.init()
  await settle(1000)
  expect([count('enterRoom'), count('exitRoom'), count('startLocalPreview')]).toEqual([2, 1, 2])
  expect(webrtc.status).toBe('CONNECTED')
  // The flag of a running entry is down by now, so it is the reason alone that leads back in.
  events.emit('onExitRoom', reasonRemoved)
  await settle(1000)
  expect([count('enterRoom'), webrtc.status]).toEqual([3, 'CONNECTED'])
  // Who sleeps stays outside.
  await webrtc.quit()
  await settle(20_000)
  expect([count('enterRoom'), webrtc.status]).toEqual([3, 'DISCONNECTED'])
})

test('a lost connection shows, and the library comes back with what has changed meanwhile', async () => {
  webrtc.start()
  await settle(1000)
  events.emit('onConnectionLost')
  expect(webrtc.status).toBe('DISCONNECTED')
  await expect(webrtc.switchStream('screen')).rejects.toThrow('学生的音视频未连接')
  controller.classModel = ClassModel.audio
  // Without a connection this calls nothing; the new model reaches the library at the recovery
  // below.
  webrtc.switchModel()
  events.emit('onConnectionRecovery')
  expect([webrtc.status, calls.at(-1)]).toEqual(['CONNECTED', 'muteAllRemoteVideoStreams true'])
  events.emit('onConnectionLost')
  // The lost connection still counts as being in the room, hence one exit before the second entry.
  await webrtc.init()
  await settle()
  expect([count('exitRoom'), count('enterRoom')]).toEqual([1, 2])
})

test('a refused entry is no connection, and is tried again', async () => {
  entries = [-1, -1, -1, -1, -1]
  webrtc.start()
  await settle(1000)
  // The five refusals are used up within the first second. The sixth entry waits longer and gets
  // the default answer.
  expect([count('enterRoom'), webrtc.status]).toEqual([5, 'DISCONNECTED'])
  await settle(10_000)
  expect([count('enterRoom'), webrtc.status]).toEqual([6, 'CONNECTED'])
})

// The library's name must lie within the label, not the other way round: "Cam" contains neither
// name, so the first camera is taken, as it is without a label.
test.for([
  ['HD Cam (04f2:b5ce)', 'HD Cam'],
  ['Cam', '内置摄像头'],
  [undefined, '内置摄像头'],
] as const)('the chosen camera "%s" is "%s"', async ([label, chosen]) => {
  useSettingStore().globalSetting.chooseCameraDeviceInfo = { label }
  webrtc.start()
  await settle()
  expect(calls).toContain(`setCurrentCameraDevice ${chosen}`)
})

// With two screens the one shared last is passed over, so the third switch is back at the first.
// "Editor" is no screen and is taken where nothing better is offered.
test.for<[string[], string[]]>([
  [
    ['Screen 1', 'Screen 2', 'Editor'],
    ['Screen 1', 'Screen 2', 'Screen 1'],
  ],
  [['Entire screen'], ['Entire screen', 'Entire screen', 'Entire screen']],
  [['Editor'], ['Editor', 'Editor', 'Editor']],
])('of the screens %s it shows %s in turn', async ([offered, shown]) => {
  sources = offered
  webrtc.start()
  await settle()
  for (const _ of shown) await webrtc.switchStream('screen')
  const targets = calls.filter(call => call.startsWith('select'))
  // Id and name are the same in this library, so the pattern finds the name twice and keeps one.
  expect(targets.map(call => call.replace(/^\w+ screen (.*) \1 true false$/, '$1'))).toEqual(shown)
})

test('without a screen the teacher is told why, and the camera comes back', async () => {
  webrtc.start()
  await settle(1000)
  sources = []
  await expect(webrtc.switchStream('screen')).rejects.toThrow('无屏幕可以分享')
  await settle(1000)
  // The last call sets the fill mode, so the preview's start is the one before it.
  expect([controller.inScreenshare, calls.at(-2)]).toEqual([false, 'startLocalPreview'])
})

test('a camera that another program holds is asked for, and opened by a press', async () => {
  webrtc.start()
  await settle(1000)
  events.emit('onError', cameraOccupied, 'occupied')
  await settle()
  expect(box.value.request).toMatchObject({ confirmButtonText: '重连' })
  boxQueue.confirm()
  await settle(2000)
  // The first preview came with the entry, the second a pause after the press.
  expect(count('startLocalPreview')).toBe(2)
})
