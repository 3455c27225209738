// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, reactive } from 'vue'
import { $Ajax } from '../server-api'
import { box, boxQueue } from '../services/message-box'
import { toast } from '../services/toast'
import type { FilmPlace, LessonFilm } from './lesson-film'
import { timeReport } from './playback'
import type { PlayerProps } from './player-props'
import { StallWatch, stallReason } from './stall-diagnosis'
import VVideo from './VVideo.vue'

/**
 * In seconds. The element reports 60.6 as its duration, so the bar at 90 percent lies near 54,
 * beyond the limit of 40 in the first test.
 */
const length = 60
/**
 * Shared by all tests, so whatever one of them leaves in the store is still there for the next.
 */
const store = createPinia()
/** Addresses that the element was given. */
const opened: string[] = []
let app: ReturnType<typeof createApp> | undefined

/** The media element of the test plays nothing, but stops, runs and tells its place as a real one does. */
beforeEach(() => {
  // Must come before the player is mounted, or its timers would run on the real clock and
  // advancing the time would not reach them.
  vi.useFakeTimers()
  setActivePinia(store)
  opened.length = 0
  const media = HTMLMediaElement.prototype
  // Holds the elements that play was called on last; the getter of paused reads it, so a fresh
  // element counts as paused.
  const running = new WeakSet<HTMLMediaElement>()
  vi.spyOn(media, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    running.add(this)
  })
  vi.spyOn(media, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    running.delete(this)
  })
  vi.spyOn(media, 'load').mockImplementation(() => {})
  // A new address puts the element back to 0, so a place that survives a reload must have been set
  // again by the player.
  vi.spyOn(media, 'src', 'set').mockImplementation(function (this: HTMLMediaElement, address) {
    opened.push(address)
    this.setAttribute('src', address)
    this.currentTime = 0
  })
  // These stay on the prototype after a test, since restoring mocks does not undo them; being
  // configurable, they can be defined again before the next one. A write to currentTime gives the
  // element a value of its own. With readyState 4 a timeupdate ends the loading sign, and with no
  // buffered range the loaded part is left as it is.
  Object.defineProperties(media, {
    paused: { configurable: true, get: (): boolean => false },
    currentTime: { configurable: true, writable: true, value: 0 },
    duration: { configurable: true, value: length + 0.6 },
    readyState: { configurable: true, value: 4 },
    buffered: { configurable: true, value: { length: 0 } },
  })
  vi.spyOn(media, 'paused', 'get').mockImplementation(function (this: HTMLMediaElement) {
    return !running.has(this)
  })
})
afterEach(() => {
  // Unmounting goes first, so that whatever the player does on leaving still meets the mocked
  // element and the fake clock.
  app?.unmount()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * One change can set off a watcher, an awaited play and a rendering in turn, so a single tick is
 * too short. The fake clock does not move here.
 */
async function settle() {
  for (let turn = 0; turn < 12; turn++) await nextTick()
}

async function player(props: PlayerProps = {}, info: FilmPlace = {}, videoLock = false) {
  // The getter reads through the reactive object, so the player's computed hold follows both
  // voices.
  const voices = reactive({
    note: false,
    announcement: false,
    endNote: () => (voices.note = false),
    endAnnouncement: () => (voices.announcement = false),
    get areHeard() {
      return voices.note || voices.announcement
    },
  })
  const lesson: LessonFilm = {
    voices,
    videoLock,
    inClass: true,
    canRefresh: false,
    place: info,
    deviceData: { cpu: { usage: [] }, memory: { free: 0 } },
    questionAt: () => undefined,
    // The changed scheme shows in the opened addresses which of them went through here.
    getLocalVideoUrl: address => address.replace('http:', 'local:'),
    // Writes into the object that the test passed in, so the place changes as the player reports
    // it.
    setPlace: fields => Object.assign(info, fields),
  }
  const heard: unknown[][] = []
  const hear =
    (name: string) =>
    (...values: unknown[]) =>
      heard.push([name, ...values])
  // Reactive, so a test can change a prop such as talks or held while the player is mounted; the
  // given props win over the defaults.
  const given = reactive<PlayerProps>({ url: 'http://host/a.mp4', id: 7, lesson, ...props })
  const view: { current?: InstanceType<typeof VVideo> } = {}
  const root = document.createElement('div')
  app = createApp({
    render: () =>
      h(VVideo, {
        ...given,
        ref: (instance: unknown) => (view.current = instance as never),
        'onUpdate:url': (url: string) => (given.url = url),
        onPlay: hear('play'),
        onPause: hear('pause'),
      }),
  })
  app.use(store).mount(root)
  const video = root.querySelector('video')!
  const loaded = async () => {
    video.dispatchEvent(new Event('loadeddata'))
    await settle()
  }
  // Loading is mocked and fires nothing, so loadeddata is sent by hand, after init has had time to
  // set the address.
  const open = async (...args: Parameters<InstanceType<typeof VVideo>['init']>) => {
    view.current!.init(...args)
    await settle()
    await loaded()
  }
  /** The element has played up to this place. */
  const reach = async (second: number) => {
    // Counts only after open: the player ignores the event until its film is ready, and while
    // paused it leaves the shown second as it was.
    video.currentTime = second
    video.dispatchEvent(new Event('timeupdate'))
    await settle()
  }
  const key = (name: string) => video.dispatchEvent(new KeyboardEvent('keydown', { key: name }))
  /** Presses the bar, drags over it and lets go; places in percent. */
  const bar = async (...places: number[]) => {
    const area = root.querySelector('.area')!
    // With the bar 100 pixels wide from 0, clientX is the percentage itself.
    vi.spyOn(root.querySelector('.bar')!, 'getBoundingClientRect').mockReturnValue({
      left: 0,
      width: 100,
    } as DOMRect)
    for (const [index, clientX] of places.entries())
      (index ? window : area).dispatchEvent(
        new MouseEvent(index ? 'pointermove' : 'pointerdown', { clientX, buttons: 1, bubbles: true }),
      )
    // Read before the pointer is let go, so the film must already have followed the drag.
    const place = video.currentTime
    window.dispatchEvent(new MouseEvent('pointerup'))
    await settle()
    return place
  }
  return { root, given, video, voices, heard, open, loaded, reach, key, bar, view: () => view.current! }
}

test('a class goes on at the saved second, and only back from the furthest one', async () => {
  const { video, open, key, bar, reach, root } = await player(
    { type: 'classModel', inputLimitTime: 40 },
    { currentTime: 34, playStatus: false },
  )
  await open()
  expect([video.currentTime, video.paused]).toEqual([34, true])
  // Ten seconds on from 34 would be 44; the limit cuts it to 40. The limit is not switched on
  // here, so play is not refused at 40.
  key('ArrowRight')
  expect([video.currentTime, video.paused]).toEqual([40, false])
  // The film may go back to 0, while 90 and 95 percent both end at 40.
  expect([await bar(0), await bar(90), await bar(10, 95), video.paused]).toEqual([0, 40, 40, false])
  await reach(4)
  // From 4 a step back stops at 0 instead of going below.
  key('ArrowLeft')
  expect(video.currentTime).toBe(0)
  expect(root.querySelector('[title="全屏"]')).toBeNull()
})

test('in class the player waits from its first moment on, and again when its film makes room for the next one', async () => {
  const { root, video, open, reach, view } = await player({ type: 'classModel' })
  // Undefined means that the sign is gone, an empty text that it shows without words.
  const wait = () => root.querySelector('[role=status]')?.textContent
  expect(wait()).toBe('')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(wait()).toBe('当前网络不稳定')
  await open()
  await reach(30)
  expect([wait(), root.querySelector('time')!.textContent]).toEqual([undefined, '00:30'])
  // Closing resets the times and, in class only, switches the loading sign on again for the next
  // film.
  view().close()
  await settle()
  expect([wait(), root.querySelector('time')!.textContent]).toEqual(['', '00:00'])
  expect(video.hasAttribute('src')).toBe(false)
})

test('at a limit the video stops and refuses to go on until the limit is lifted', async () => {
  const { video, heard, open, reach, view } = await player({ type: 'classModel', inputLimitTime: 20 })
  await open([], true)
  // The second is rounded down before it is compared, so 20.2 counts as 20 and reaches the limit.
  await reach(20.2)
  expect(video.paused).toBe(true)
  heard.length = 0
  expect(await view().play()).toBe('暂停点播放拦截')
  // The refusal pauses with both flags false, so it is told apart from a pause by the student.
  expect(heard).toEqual([['pause', false, false]])
  // For a class the furthest second stays 20, but play compares with it only while the limit is
  // switched on.
  view().setLimit(false)
  expect(await view().play()).toBeUndefined()
  expect(video.paused).toBe(false)
})

test('a look back that stands at its limit begins at the last stop before it, by a press of the student', async () => {
  const { root, video, open, reach, key, view } = await player({ inputLimitTime: 40 })
  const stops = [12, 30, 39, 40].map(pause_time => ({ pause_time }))
  // A new start must leave at least two seconds to see before 40, so 39 and 40 drop out and 30 is
  // the last stop that fits.
  await open(stops, true, 40)
  expect([video.currentTime, video.paused]).toEqual([30, false])
  for (const press of [
    () => key(' '),
    () => root.querySelector<HTMLElement>('.mask')!.click(),
    () => root.querySelector<HTMLElement>('[title="播放"]')!.click(),
  ]) {
    await reach(40.2)
    expect(video.paused).toBe(true)
    // The teacher, the bar and the steps leave it there.
    await view().play()
    // The step is cut to 40, and play then refuses because the limit is reached; only the
    // student's own start moves back first.
    key('ArrowRight')
    expect([video.currentTime, video.paused]).toEqual([40, true])
    press()
    await settle()
    expect([video.currentTime, video.paused]).toEqual([30, false])
  }
  // With only 39 and 40 left no stop fits, so it begins at 0.
  await open(stops.slice(2), true, 40)
  expect(video.currentTime).toBe(0)
})

test.each(['note', 'announcement'] as const)(
  'a film waits for a voice, and a press takes the place of a spoken %s',
  async kind => {
    const { video, voices, heard, open, key, view } = await player({ type: 'classModel' })
    await open()
    const speak = async (isHeard: boolean) => {
      voices[kind] = isHeard
      await settle()
      return video.paused
    }
    expect([await speak(true), await speak(false)]).toEqual([true, false])
    // Play ends a note by itself, so only an announcement can hold out against it; the call is
    // merely remembered for later.
    await speak(true)
    // Whoever else lets it play does not silence an announcement.
    if (kind === 'announcement') await view().play()
    expect(video.paused).toBe(true)
    heard.length = 0
    key(' ')
    await settle()
    // Just one play is reported: the press clears the remembered start before the watcher of the
    // voices runs, which then finds nothing to resume.
    expect([video.paused, voices.areHeard, heard]).toEqual([false, false, [['play', true]]])
  },
)

test('a film rests while teacher and child talk, unless somebody plays it', async () => {
  const { given, video, voices, open, key } = await player()
  await open()
  const plays = async (...changes: (() => unknown)[]) => {
    const after: boolean[] = []
    for (const change of changes) {
      change()
      await settle()
      after.push(!video.paused)
    }
    return after
  }
  const talk = (on: boolean) => () => (given.talks = on)
  const say = (on: boolean) => () => (voices.note = on)
  const hold = (on: boolean) => () => (given.held = on)
  const press = () => key(' ')
  // The end of the note does not start the film, because the talk still makes it rest; the end of
  // the talk does.
  expect(await plays(talk(true), say(true), say(false), talk(false))).toEqual([false, false, false, true])
  // The press ends the rest although the talk goes on, so the film resumes once the hold is
  // lifted.
  expect(await plays(talk(true), press, hold(true), hold(false))).toEqual([false, true, false, true])
  // This press pauses, which forgets the remembered start, so the end of the talk brings nothing
  // back.
  expect(await plays(press, talk(false))).toEqual([false, false])
})

test('an explanation can be stopped, but not moved', async () => {
  const { video, open, reach, key, bar } = await player({ type: 'explainModel', inputLimitTime: 50 })
  await open()
  await reach(12)
  for (const move of [() => key('ArrowLeft'), () => key('ArrowRight'), () => bar(50, 80)]) {
    // Hidden again before each move, so that every one of them has to show the message itself.
    toast.visible = false
    await move()
    expect([toast.msg, toast.visible, video.currentTime]).toEqual(['视频不可操作，请认真操作哦', true, 12])
  }
  key(' ')
  expect(video.paused).toBe(true)
})

test('under the video lock the keys work and the buttons do not', async () => {
  const { root, video, open, reach, key, bar } = await player({}, {}, true)
  await open()
  await reach(30)
  // Clicks every button in turn; the place of 30 and the running film below show that none had an
  // effect.
  for (const button of root.querySelectorAll<HTMLElement>('.buttons button')) button.click()
  expect([await bar(80), video.paused]).toEqual([30, false])
  key('ArrowLeft')
  await settle()
  expect(video.currentTime).toBe(20)
  key(' ')
  await settle()
  root.querySelector<HTMLElement>('.mask')!.click()
  await settle()
  expect(video.paused).toBe(false)
})

// The limit grows with the position, as 12 over 9, while the place to resume lies one whole second
// back but never below 0, as for 0.4.
test.each([
  [0.4, { limitTime: 9, currentTime: 0 }],
  [1.4, { limitTime: 9, currentTime: 0 }],
  [2.4, { limitTime: 9, currentTime: 1 }],
  [12.4, { limitTime: 12, currentTime: 11 }],
])('the time report at %d s', (position, report) => {
  expect(timeReport(position, 9)).toEqual({ ...report, realCurrentTime: position })
})

test('after three failures the student is asked, and the fresh address is used as it is', async () => {
  const fresh = vi.spyOn($Ajax, 'GetVideoUrl').mockResolvedValue({ video_url: 'http://host/b.mp4' })
  const { video, open, loaded, reach, view } = await player()
  await open([], false, 5)
  expect(video.currentTime).toBe(5)
  await reach(17)
  // Paused at 17 before the failures, so the end of the test can check that both the place and the
  // pause outlast them.
  view().pause()
  for (let failure = 0; failure < 4; failure++) {
    video.dispatchEvent(new Event('error'))
    await vi.advanceTimersByTimeAsync(2000)
  }
  // Four addresses are the first opening and three further tries; the fourth failure opens nothing
  // and asks instead.
  expect([box.value.request?.msg, box.value.visible, opened.length]).toEqual(['播放失败,点击重试', true, 4])
  boxQueue.confirm()
  await settle()
  expect(fresh).toHaveBeenCalledWith({ params: { video_id: 7 } })
  expect([opened[0], opened.at(-1)]).toEqual(['local://host/a.mp4', 'http://host/b.mp4'])
  await loaded()
  expect([video.currentTime, video.paused]).toEqual([17, true])
})

test('two presses fill the screen, but not when the first one was for what lay there before', async () => {
  const { root, video } = await player({ type: 'explainModel' })
  const press = async (...counts: number[]) => {
    // The detail of a mousedown is its click count. A lone 2 means that the first press landed on
    // something else, so the double click must not count.
    for (const detail of counts) video.dispatchEvent(new MouseEvent('mousedown', { detail, bubbles: true }))
    video.dispatchEvent(new MouseEvent('dblclick'))
    await settle()
    return root.querySelector('.full') !== null
  }
  expect([await press(2), await press(1, 2)]).toEqual([false, true])
})

const powered = '电脑未插电源'
// An error counts as a stall only if it comes more than 1 and less than 10 seconds after the
// remembered one. At 900 milliseconds or exactly 10 seconds it is remembered anew. A load of 85 on
// average is not yet busy, and 104857600 free bytes are just enough.
test.each<[string, number[], number[], number, 0 | 1 | 2, string | undefined]>([
  ['the first error', [100_000], [90, 90], 0, 2, undefined],
  ['a burst', [100_000, 100_900, 101_800], [90, 90], 0, 2, undefined],
  ['errors far apart', [100_000, 110_000], [90, 90], 0, 2, undefined],
  ['a busy laptop without power', [100_000, 105_000], [95, 85], 0, 2, powered],
  ['a busy computer', [100_000, 105_000], [95, 85], 0, 0, 'CPU占用过高'],
  ['little memory', [100_000, 105_000], [85, 85], 104_857_599, 2, '内存不足'],
  ['an idle computer', [100_000, 105_000], [], 104_857_600, 2, undefined],
])('stalls: %s', async (_name, times, usage, free, charging, text) => {
  const watch = new StallWatch()
  // The watch has to see all the times in order, since each may move the one it measures from;
  // only the last answer matters.
  const due = times.map(at => watch.isStalling(at)).at(-1)
  const reason = due && (await stallReason({ cpu: { usage }, memory: { free } }, async () => charging))
  if (text) expect(reason).toContain(text)
  else expect(reason || undefined).toBeUndefined()
})
