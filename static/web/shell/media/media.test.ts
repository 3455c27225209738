// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { type Component, createApp, h } from 'vue'
import type { ClassMember, ClassroomRtc } from './classroom-rtc'
import ElectronTrtcVideo from './ElectronTrtcVideo.vue'
import { ElectronTrtcAudio } from './electron-trtc-audio'
import { levelReports } from './level-reports'
import VAnimation from './VAnimation.vue'

// Fake timers would otherwise stay in force for the next test, even after a failed one.
afterEach(() => void vi.useRealTimers())

const student: ClassMember = { id: 'u-1' }
const own: ClassMember = { id: 'u-2', isLocal: true }
const teacher: ClassMember = { id: 't-3', isTeacher: true }

// The last column holds the expected calls from mounting and unmounting, in order. For the teacher
// and the own picture nothing may be stopped at the end.
test.each<[string, Component, ClassMember, string[]]>([
  ['picture of a student', ElectronTrtcVideo, student, ['startRemoteView u-1', 'stopRemoteView u-1']],
  ['own picture', ElectronTrtcVideo, own, ['startLocalPreview ']],
  ['picture of the teacher', ElectronTrtcVideo, teacher, ['startRemoteView t-3']],
  ['voice of a student', ElectronTrtcAudio, student, ['unmuteAudio u-1', 'muteAudio u-1']],
  ['voice of the teacher', ElectronTrtcAudio, teacher, ['unmuteAudio t-3']],
])('desktop view: %s', (_name, component, member, calls) => {
  const called: string[] = []
  // Only a member's id is written down; an element leaves the name with a trailing space, hence
  // 'startLocalPreview ' in the table.
  const hear = (name: string) => (who: string | HTMLElement) =>
    void called.push(`${name} ${typeof who === 'string' ? who : ''}`)
  // Holds just the methods that these views may call; a call to another one would throw.
  const webrtc = {
    startLocalPreview: hear('startLocalPreview'),
    startRemoteView: hear('startRemoteView'),
    stopRemoteView: hear('stopRemoteView'),
    unmuteAudio: hear('unmuteAudio'),
    muteAudio: hear('muteAudio'),
  } as unknown as ClassroomRtc
  const app = createApp({ render: () => h(component as Component, { member, webrtc }) })
  app.mount(document.createElement('div'))
  app.unmount()
  expect(called).toEqual(calls)
})

test('the first sound level is reported at once, then the peak of each minute', () => {
  // `levelReports` counts from 0, so the first level goes out at once only when the clock stands
  // well past one interval.
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  const sent: number[] = []
  const report = levelReports(peak => sent.push(peak))
  for (const level of [0.1, 0.5, 0.2]) report(level)
  // One millisecond over the interval, since exactly 60 000 is still held back.
  vi.advanceTimersByTime(60_001)
  for (const level of [0.3, 0.9]) report(level)
  // 0.1 goes out at once and resets the peak. 0.5 and 0.2 wait, and 0.3 after the minute sets off
  // the report of their peak, 0.5. 0.9 is held for a later report.
  expect(sent).toEqual([0.1, 0.5])
})

test('an animation shows its pictures in turn and ends in time', async () => {
  vi.useFakeTimers()
  const view: { current?: InstanceType<typeof VAnimation> } = {}
  const root = document.createElement('div')
  createApp({
    render: () =>
      h(VAnimation, { path: 'p', name: 'n', maxNum: 3, ref: (it: unknown) => (view.current = it as never) }),
  }).mount(root)
  const shown: string[] = []
  const ended = vi.fn()
  view.current!.play(0.25).then(ended)
  // A quarter of a second in steps of 50 ms makes five pictures; with three to show, the row
  // starts over: 1, 2, 3, 1, 2.
  for (let tick = 0; tick < 5; tick++) {
    // Takes the one character in front of a four-character file ending, which is the picture's
    // number.
    shown.push(root.querySelector('img')!.getAttribute('src')!.slice(-5, -4))
    expect(ended).not.toHaveBeenCalled()
    // The async form also lets promises and Vue's rendering run, so the next round sees the new
    // picture.
    await vi.advanceTimersByTimeAsync(50)
  }
  expect([shown.join(''), ended.mock.calls.length]).toEqual(['12312', 1])
})
