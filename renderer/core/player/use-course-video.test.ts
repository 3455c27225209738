/*
 * Tests the player's logic without a browser: a plain object takes the place of the video element,
 * and fake timers drive the look that the composable takes at it every 200 ms. Tests set the
 * position themselves, then compare the element's state with what the controls would show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useCourseVideo } from './use-course-video'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A player on a made-up element of 125.6 s, which tests move by hand. */
function player(autoPlay = true, isLoaded = true) {
  const element = {
    duration: 125.6,
    currentTime: 0,
    volume: 1,
    paused: true,
    buffered: { length: 0 },
    play: async () => void (element.paused = false),
    pause: () => (element.paused = true),
  }
  const ended = vi.fn()
  const video = useCourseVideo(() => element as unknown as HTMLVideoElement, {
    autoPlay: () => autoPlay,
    ended,
  })
  if (isLoaded) video.loaded()
  // One interval passes after the jump, so a running timer looks exactly once at the new position.
  const playTo = (second: number) => {
    element.currentTime = second
    vi.advanceTimersByTime(200)
  }
  return { element, ended, video, playTo }
}

test('a video ends on its last whole second, and starts anew from its beginning', () => {
  const { element, ended, video, playTo } = player()
  // The length of 125.6 s is floored to 125. At 124.9 the whole second is 124 and nothing ends; at
  // 125.1 it is 125, and the end is told while the element plays on for its last 0.6 s.
  playTo(124.9)
  expect([video.totalTime.value, video.nowTime.value, ended.mock.calls.length]).toEqual([125, 124, 0])
  playTo(125.1)
  expect([video.playStatus.value, video.nowTime.value, ended.mock.calls.length]).toEqual([false, 0, 1])
  expect(element.paused).toBe(false)
  video.play()
  expect(element.currentTime).toBe(0)
  playTo(125.1)
  // After an end `nowTime` is 0, so the skip leads to 10 and not beyond 125. It also pauses the
  // element, which would otherwise play on under the play sign.
  video.fastForward()
  expect([element.currentTime, element.paused, video.playStatus.value]).toEqual([10, true, false])
})

test('a finger that takes a video to its end ends it once, when it lets go', () => {
  const { element, ended, video, playTo } = player()
  playTo(120)
  video.hold()
  // `hold` has stopped the timer, so reaching 125 goes unnoticed until `play` compares the
  // position with the end and finishes instead of starting.
  playTo(125)
  expect([video.playStatus.value, ended.mock.calls.length]).toEqual([true, 0])
  video.play()
  expect([element.currentTime, video.playStatus.value, ended.mock.calls.length]).toEqual([125, false, 1])
})

test('skips stay within the video and change nothing about its playing', () => {
  const { element, video, playTo } = player()
  playTo(7.4)
  // Back from second 7 stops at 0; further down, forward from 120 stops at 125.
  video.Rewind()
  expect([element.currentTime, video.nowTime.value, video.playStatus.value]).toEqual([0, 0, true])
  playTo(120)
  video.pause()
  video.fastForward()
  expect([element.currentTime, video.nowTime.value, video.playStatus.value]).toEqual([125, 125, false])
})

test('a load that fails in the middle goes on there', () => {
  const { element, video, playTo } = player(false)
  expect(video.playStatus.value).toBe(false)
  video.play()
  playTo(40)
  video.loadFailed()
  // Resets the position as a new load would. `loaded` returns to the 40 that `loadFailed` had
  // kept, and applies the volume of 50 percent as 0.5.
  element.currentTime = 0
  video.loaded()
  expect([element.currentTime, element.volume]).toEqual([40, 0.5])
})

test('the cover stays until the video plays: even a seek to where it is takes it away', () => {
  const { element, video } = player(false)
  const seek = vi.fn()
  // Catches every assignment, even of an equal value, which a plain field would hide.
  Object.defineProperty(element, 'currentTime', { get: () => 0, set: seek })
  video.loaded()
  expect(seek).not.toHaveBeenCalled()
})

test.for<[string, boolean, ('play' | 'pause')[], boolean]>([
  ['starts by itself', true, [], true],
  ['was put away', true, ['pause'], false],
  ['was put away and taken out again', true, ['pause', 'play'], true],
  ['waits for a press on a tablet', false, [], false],
  ['was pressed on a tablet', false, ['play'], true],
])('a video that still loads holds to what the child has pressed last: it %s', ([, auto, presses, plays]) => {
  const { element, ended, video } = player(auto, false)
  // These presses come while `totalTime` is still 0. They are remembered, and `loaded` prefers the
  // last one to `autoPlay`. A timer started by `play` must not take second 0 of 0 for the end,
  // hence the expected 0 calls of `ended`.
  for (const press of presses) video[press]()
  vi.advanceTimersByTime(1000)
  video.loaded()
  expect([video.playStatus.value, !element.paused, ended.mock.calls.length]).toEqual([plays, plays, 0])
})
