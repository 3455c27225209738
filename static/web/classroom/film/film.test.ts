// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type App, createApp, nextTick } from 'vue'
import type { Question } from '#common/school/lesson'
import type { IdeHandle } from '../../class-window/ide-adapter'
import { $Ajax } from '../../shell/server-api'
import { $previewPic, viewer } from '../../shell/services/picture-viewer'
import { RaiseHandState } from '../../shell/vocabulary/classroom'
import { openClassPage } from '../class-owners'
import type { ClassOwners } from '../use-class'
import type { Film } from './film'
import { holdPlayer, preview } from './film-dialog'
import LessonFilm from './LessonFilm.vue'

/** What was asked of the player, and the way to speak for it. */
const player = vi.hoisted(() => ({
  calls: [] as string[],
  video: { readyState: 0, currentTime: 0 },
  // Does nothing until the component is set up and puts its own emit here.
  emit: (_name: string, ..._values: unknown[]) => {},
}))
vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock('../../shell/player/VVideo.vue', () => ({
  default: {
    emits: ['timeupdate', 'play', 'pause', 'update:url', 'ended', 'elementPause', 'elementPlay'],
    setup(_: object, { emit, expose }: { emit: typeof player.emit; expose(members: object): void }) {
      // The component set up last takes over, so after a reload the events come from the new
      // player.
      player.emit = emit
      // The calls are noted in order and return promises. close() and setLimit() are not noted and
      // so do not show up in the expected lists.
      const note = (name: string) => async () => void player.calls.push(name)
      expose({
        init: note('init'),
        play: note('play'),
        pause: note('pause'),
        close() {
          // As with a video that has lost its source: a position left in currentTime no longer
          // belongs to a loaded film.
          player.video.readyState = 0
        },
        videoDom: player.video,
        setLimit() {},
        nowTime: 5,
        totalTime: 20,
      })
      return () => null
    },
  },
}))
/** The voice before a question; it ends when the test lets it. */
let endVoice = () => {}
// The promise stays open until endVoice() is called, which gives a test time to act between
// announcement and question. Each new voice replaces the function, so it ends the newest one.
vi.mock('#common/sounds', () => ({
  playAudio: () => new Promise<void>(done => (endVoice = done)),
  cancelAudio() {},
}))

const workspace = { openSample: vi.fn(), videoEnded: vi.fn(), startTask: vi.fn() }
const sendVideoInfo = vi.fn()
let page: ClassOwners
let app: App
const question = (id: number, type: string): Question => ({ id, type, location: 'VIDEO' })
const task: Question = { id: 5, type: 'FREESTYLE', location: 'MAIN' }

/** The student comes into class. */
function enter(): void {
  page = openClassPage('scratch')
  Object.assign(page.work, { workspace })
  Object.assign(page.connection.socket, { sendVideoInfo, sendVideo: async () => {} })
  const questions = [
    question(1, 'DANXUAN'),
    question(2, 'DONGSHOU'),
    question(3, 'FREESTYLE'),
    task,
    { ...task, id: 6 },
  ]
  page.connection.lesson = { course: { questions } } as never
  // Only the id is given here. After a reload the film itself has to come out of restore().
  page.film.setPlace({ id: 'a' })
  app = createApp(LessonFilm)
  app.mount(document.createElement('div'))
}

async function reload(): Promise<void> {
  // The old component goes first, so that just one player is mounted. localStorage and Pinia are
  // left alone, because they carry what the new page may find.
  app.unmount()
  enter()
  page.film.restore()
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(async () => {
  vi.useFakeTimers()
  // Otherwise a film kept by the test before could come back in this one.
  localStorage.clear()
  player.calls = []
  player.video.readyState = 0
  setActivePinia(createPinia())
  enter()
  // Stops at seconds 3 and 9, once as text and once as a number. They lead to questions 1 and 2 of
  // the lesson.
  const pauses = [
    { pause_time: '00:03', question_id: 1 },
    { pause_time: 9, question_id: 2 },
  ]
  page.film.setPlace({ data: { type: 'VIDEO', id: 7, pauses } })
  vi.spyOn($Ajax, 'GetVideoUrl').mockResolvedValue({ video_hls: 'a.m3u8' })
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * The whole second is the limit and the position told is one less: tick(2.4) gives limitTime 2,
 * currentTime 1 and realCurrentTime 2.4.
 */
const tick = (position: number) => {
  const second = Math.floor(position)
  player.emit('timeupdate', { limitTime: second, currentTime: second - 1, realCurrentTime: position })
}
/**
 * Which stops are done, in their order. A stop without a flag counts as not done.
 */
const flags = () => page.film.place.data?.pauses?.map(({ flag = false }) => flag)

test('a start that fails comes again after a while, and only the newest one goes on', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const ask = vi.mocked($Ajax.GetVideoUrl).mockRejectedValue(new Error('away'))
  page.film.begin()
  // Each pair is a further wait and the requests made by then. The second request comes after
  // exactly 1000 ms, the third 2000 ms later.
  for (const [wait, asked] of [
    [0, 1],
    [999, 1],
    [1, 2],
    [1999, 2],
    [1, 3],
  ] as const) {
    await vi.advanceTimersByTimeAsync(wait)
    expect(ask).toHaveBeenCalledTimes(asked)
  }
  ask.mockResolvedValue({ video_hls: 'a.m3u8' })
  // This asks at once, for the fourth time. The retry still due from the first begin() must not
  // ask again within the minute, nor start the player a second time.
  page.film.begin()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).toHaveBeenCalledTimes(4)
  expect(player.calls).toEqual(['init'])
})

test('a film without stops begins', async () => {
  page.film.setPlace({ data: { type: 'VIDEO', id: 7, pauses: null } })
  await page.film.begin()
  expect([player.calls, page.film.isUnderWay]).toEqual([['init'], true])
})

test('a film that the teacher has sent before the page has its player opens with it, and only the last one', async () => {
  // The component mounted in enter() was set up before this page, so this film has no player until
  // another one is mounted below.
  const { film } = openClassPage('scratch')
  film.setPlace({ id: 'a', data: { type: 'VIDEO', id: 8 } })
  film.begin()
  film.begin()
  await vi.advanceTimersByTimeAsync(60_000)
  // A minute without a player does not make it give up: the film is shown but not under way.
  expect([film.isShown, film.isUnderWay]).toEqual([true, false])
  app.unmount()
  app = createApp(LessonFilm)
  app.mount(document.createElement('div'))
  await vi.advanceTimersByTimeAsync(0)
  // Two begin() calls were waiting, yet the player starts once.
  expect([film.isUnderWay, player.calls]).toEqual([true, ['init']])
})

test('every tick is saved and told, and shows that the student is there', async () => {
  page.film.begin()
  await vi.advanceTimersByTimeAsync(0)
  // Any value but zero would do; the tick has to set it back.
  page.room.dormancy.totalTime = 1770
  tick(2.4)
  expect(page.room.dormancy.totalTime).toBe(0)
  expect(JSON.parse(localStorage.classVideoInfo)).toMatchObject({ currentTime: 1, limitTime: 2, end: false })
  // The 5 and the 20 are nowTime and totalTime of the player. The position of the tick goes into
  // localStorage only.
  expect(sendVideoInfo).toHaveBeenLastCalledWith(
    expect.objectContaining({ currTime: 5, videoId: 7, questionId: 0, totalSeconds: 20, end: false }),
  )
})

test('a question opens after its voice, unless the teacher has gone on meanwhile', async () => {
  const { film } = page
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  tick(3.1)
  // The class goes on while the voice is still speaking. When it ends, no question may open, and
  // the first stop counts as done.
  page.questions.close()
  film.resume()
  endVoice()
  await vi.advanceTimersByTimeAsync(0)
  expect([page.questions.isOpen, page.questions.current, flags()]).toEqual([false, null, [true, false]])

  film.begin()
  // The first stop is marked as not done again, so that the film halts there a second time.
  page.film.place.data!.pauses![0]!.flag = false
  await vi.advanceTimersByTimeAsync(0)
  // A picture of the chat would hide the question.
  $previewPic.show('cat.png')
  tick(3.1)
  await nextTick()
  // The picture is put away as soon as the announcement begins, while the question itself is still
  // waiting for the voice.
  expect([page.questions.isOpen, viewer.previewPicVisible]).toEqual([false, false])
  expect(page.questions.announces).toBe('question')
  endVoice()
  await vi.advanceTimersByTimeAsync(0)
  expect([page.questions.isOpen, page.questions.announces]).toEqual([true, undefined])
})

test('the film waits for an answer from its announcement on, and no task takes that place', async () => {
  const { film, questions } = page
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  const asked = () => questions.current?.id
  tick(3.1)
  // During the voice there is no current question yet, but its place is already taken, so the task
  // is turned away. The same holds for the next attempt, with question 1 open.
  film.askMainQuestion(5)
  expect([questions.announces, asked()]).toEqual(['question', undefined])
  endVoice()
  await vi.advanceTimersByTimeAsync(0)
  film.askMainQuestion(5)
  expect([questions.announces, asked()]).toEqual([undefined, 1])
  questions.finish()
  // Now the place is free: task 5 opens and the film goes out of sight.
  film.askMainQuestion(5)
  expect([film.isShown, asked()]).toEqual([false, 5])
})

test('what was handed in for a task is no longer so when the class goes on', () => {
  // The test holds on to this one object, so the reset has to change it in place.
  const { homeworkInfo } = page.questions.courseWork
  homeworkInfo.status = 'success'
  page.film.skipQuestion()
  expect(homeworkInfo.status).toBe('default')
})

test('a film that has ended begins anew when it is sent again, without the stops that are done', async () => {
  const { film } = page
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  tick(3.1)
  film.passStop()
  tick(8.9)
  film.begin()
  // The film had not ended, so it keeps its place: tick(8.9) is second 8, told as 7. Only after
  // the end does begin() go back to 0, and the stop that is done stays done.
  expect(film.place.currentTime).toBe(7)
  await vi.advanceTimersByTimeAsync(0)
  player.emit('ended')
  film.begin()
  expect([film.place.currentTime, flags()]).toEqual([0, [true, false]])
})

test('stars that come late leave the stop alone that the film has reached meanwhile', async () => {
  const { film } = page
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  tick(3.1)
  tick(9.1)
  // The film already stands at the second stop. What arrives for the first must not mark this one,
  // or its practice would be skipped.
  film.passStop(1)
  expect(flags()).toEqual([true, false])
})

test.each([
  ['a question', 3.1],
  ['a practice', 9.1],
])('%s is not left alone with the stage in full screen: there is no chat', async (_, second) => {
  const leaveFullScreen = vi.fn()
  page.work.ide = { leaveFullScreen } as unknown as IdeHandle
  // For the practice at 9.1 the first stop has to be done already, or the film would halt there
  // instead. For 3.1 it stays open.
  page.film.place.data!.pauses![0]!.flag = second > 9
  page.film.begin()
  await vi.advanceTimersByTimeAsync(0)
  tick(second)
  expect(leaveFullScreen).toHaveBeenCalledOnce()
})

test('pause and play do not end a practice, the teacher’s word does', async () => {
  const { film } = page
  page.film.place.data!.pauses![0]!.flag = true
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  tick(9.1)
  film.play()
  film.pause()
  film.onPause(true, true)
  // A page that is loaded anew comes to its stop again.
  expect([flags(), film.place.playStatus]).toEqual([[true, false], true])
  // Closing the question and resuming is what marks the second stop as done. Playing and pausing
  // before that left it open.
  page.questions.close()
  film.resume()
  expect(flags()).toEqual([true, true])
})

test('the teacher lets a film play that a page loaded anew is still loading', () => {
  const { film } = page
  film.place.playStatus = false
  // Not awaited on purpose: play() has to come while the address is still on its way.
  void film.begin(false)
  film.play()
  expect(film.place.playStatus).toBe(true)
})

// The last two columns are the expected playStatus and isShown.
test.each<[string, (film: Film) => void, playStatus: boolean, isShown: boolean]>([
  ['plays', () => {}, true, true],
  ['is paused by the teacher', film => film.pauseAll(), false, true],
  ['is put away by the teacher', film => film.putAway(), true, false],
  ['has ended', film => film.ended(), true, false],
  ['lies behind a task', film => film.askMainQuestion(5), true, false],
])(
  'a film that %s before its player stands there does so after reloads, too',
  async (_how, act, ...state) => {
    page.film.open({ type: 'VIDEO', id: 7 })
    act(page.film)
    const read = () => [page.film.place.playStatus, page.film.isShown]
    // The state is read before any reload, after one and after two. The third round catches a
    // state that is restored but not stored again.
    for (let times = 0; times < 3; times++) {
      expect(read()).toEqual(state)
      await reload()
    }
    // A new film starts playing and visible, whatever was kept for the one before.
    page.film.open({ type: 'VIDEO', id: 8 })
    expect(read()).toEqual([true, true])
  },
)

// Each row has what happens to the film, the state that the hand goes to before it is
// disconnected, and the calls that the player gets from that.
test.each<[string, (film: Film) => void, number, string[]]>([
  ['goes on after a talk', () => {}, RaiseHandState.connected, ['pause', 'play']],
  ['stays paused by the student', film => film.onPause(true, true), RaiseHandState.connected, ['pause']],
  ['stays paused by the teacher', film => film.pause(), RaiseHandState.connected, ['pause']],
  ['has nothing to do with a hand that goes down', film => film.pause(), RaiseHandState.start, []],
  ['stays hidden', film => film.hide(), RaiseHandState.connected, ['pause']],
])('a film %s', async (_what, act, state, calls) => {
  const { film, people } = page
  film.begin()
  await vi.advanceTimersByTimeAsync(0)
  act(film)
  // The action itself may have called the player. Only what the hand causes is to be compared.
  player.calls = []
  for (const next of [state, RaiseHandState.disconnect]) {
    people.hand.state = next
    await nextTick()
  }
  expect(player.calls).toEqual(calls)
})

test('in a talk the film that a reload brings back rests, and plays when the teacher wants it', async () => {
  await page.film.begin()
  await reload()
  page.people.hand.state = RaiseHandState.connected
  await nextTick()
  player.calls = []
  // The player reports that it plays although the talk is on, and is paused in answer.
  player.emit('play', false)
  expect(player.calls).toEqual(['pause'])
  page.film.playAll()
  // After playAll() the same reports no longer lead to a pause, so the list ends with play.
  player.emit('play', true)
  player.emit('play', false)
  expect([player.calls, page.film.place.playStatus]).toEqual([['pause', 'play'], true])
})

test('the next film takes nothing over from the one before, also when the teacher goes on at once', async () => {
  const { film } = page
  await film.begin()
  // The old video is still loaded and stands at 300. If skipQuestion() took its position from
  // there, the new film would begin at second 300.
  Object.assign(player.video, { readyState: 4, currentTime: 300 })
  preview.videoCurrentTime = 300
  film.open({ type: 'VIDEO', id: 8 })
  film.skipQuestion()
  expect([film.place.currentTime, preview.videoCurrentTime, film.lookBack.film]).toEqual([0, 0, null])
})

test.each<[string, (film: Film) => unknown, isHandedIn: boolean]>([
  ['on, and the open task stays', film => film.skipQuestion(), false],
  [
    'on before a reload, and the open task stays',
    film => {
      film.skipQuestion()
      return reload()
    },
    false,
  ],
  ['to another task, and that stays', () => {}, false],
  [
    'on during an upload, and the open task stays',
    async film => {
      const tell = page.questions.courseWork.followUpload()
      await tell({ status: 'uploading' })
      // The upload began before the class went on. Its success comes too late to count for the
      // task that opens next.
      film.skipQuestion()
      await tell({ status: 'success' })
    },
    false,
  ],
  ['on, and the open task was handed in, too', film => film.skipQuestion(), true],
])('a work is passed after the teacher has led %s', async (_what, leadOn, isHandedIn) => {
  // Task 5 has been handed in and not yet judged when the class moves on to task 6.
  page.film.askMainQuestion(5)
  page.questions.courseWork.homeworkInfo.status = 'success'
  await leadOn(page.film)
  const { film, questions, work } = page
  film.askMainQuestion(6)
  if (isHandedIn) questions.courseWork.homeworkInfo.status = 'success'
  work.pass({ type: 'CHECK_WORK', value: 2 })
  // The first word is about task 5, so task 6 stays open without praise. If task 6 was handed in
  // as well, the word counts for it, and it closes with praise.
  expect([questions.isOpen, work.passed.isShown]).toEqual([!isHandedIn, isHandedIn])
  // The next one is for the open task in any case.
  work.pass({ type: 'CHECK_WORK', value: 2 })
  expect([questions.isOpen, work.passed.isShown]).toEqual([false, true])
})

test('a work that is passed while the page is loaded anew is praised', async () => {
  // One stop with question 3, which is a work that the teacher passes.
  page.film.place.data!.pauses = [{ pause_time: 3, question_id: 3 }]
  await page.film.begin()
  tick(3.1)
  await reload()
  // The new page has had no tick yet, so it has not come to its stop again. The praise must still
  // appear, with the 2 as its stars.
  page.work.pass({ type: 'CHECK_WORK', value: 2 })
  expect(page.work.passed).toMatchObject({ isShown: true, stars: 2 })
})

test('a task that the teacher sends is seen, whatever the student looks at', () => {
  const { film, work } = page
  // Without a player $preview.close() returns before it takes previewDig back, and the dialog
  // would stay open.
  holdPlayer({ close() {}, nowTime: 0 })
  preview.previewDig = true
  work.passed.praise()
  $previewPic.show('cat.png')
  // The dialog, the praise and the picture could each cover the task, so all three have to go.
  film.askMainQuestion(5)
  expect([preview.previewDig, work.passed.isShown, viewer.previewPicVisible]).toEqual([false, false, false])
})
