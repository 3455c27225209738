// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import { layerStates } from '../../class-window/layers/layer'
import { type AgoraClass, newAgoraClass } from '../agora-class'
import { pageLayers } from '../page-layers'
import { watchVideoAndDoExercise } from './course-video'
import {
  confirmUploadWork,
  getTestResult,
  loadMainQuestion,
  requestQuestion,
  skipQuestionsAndWatchVideo,
} from './questions'
import { rest } from './rest'
import { synchronizedAllStatus } from './resync'
import { addStar, receiveStars, reportStars } from './stars'

/**
 * Plays a student's lesson on fake timers against one page state, built anew before each test. The
 * lesson functions change that state and send through a fake socket whose calls are kept, so
 * results are read from both. What the class server remembers comes in as JSON through
 * synchronizedAllStatus. A reload is a new state beside whatever the page had stored, so storage
 * is emptied between tests.
 */
let agora: AgoraClass
const emit = vi.fn()
const sent = (event: string) => emit.mock.calls.filter(([name]) => name === event).map(([, { data }]) => data)
const synchronize = (cache: object) => synchronizedAllStatus(agora, JSON.stringify(cache))

beforeEach(() => {
  vi.useFakeTimers()
  emit.mockClear()
  localStorage.clear()
  agora = newAgoraClass()
  agora.me.id = 'u-1'
  agora.has_testing_devices = true
  agora.socket = { emit, connected: true } as never
  agora.course_info.class_id = 7
  const student = { name: '', mobile: '', shareId: '', platform: 1, avatar: '', onlineStatus: true } as const
  agora.students = ['u-1', 'u-2'].map(id => ({ ...student, id, star: 0 }))
})
afterEach(() => vi.useRealTimers())

test('stars: one report for quick changes, and two grants at a time', async () => {
  addStar(agora)
  await vi.advanceTimersByTimeAsync(200)
  addStar(agora)
  // The second star restarts the 500 ms wait at 200 ms, so the report is due at 700: at 699
  // nothing has left.
  await vi.advanceTimersByTimeAsync(499)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([{ class_id: 7, count: 2 }])

  // Both calls run side by side and share one list. The id u-9 is no student here, so it is shown
  // but gets no stars. u-1 ends at 2 + 3 = 5, u-2 at 3 + 1 = 4.
  void receiveStars(agora, 'u-1,u-2,u-9', '3')
  void receiveStars(agora, 'u-2')
  await vi.advanceTimersByTimeAsync(1500)
  expect(agora.miyou_star_received_list).toEqual(['u-1', 'u-2', 'u-9', 'u-2'])
  await vi.advanceTimersByTimeAsync(1500)
  expect(agora.miyou_star_received_list).toEqual([])
  expect(agora.students.map(({ star }) => star)).toEqual([5, 4])
  expect(sent(events.STU_RECEIVED_REWARDS).at(-1)).toEqual({ class_id: 7, count: 5 })
})

test('a star that comes before the page knows its count takes none away', async () => {
  agora.has_testing_devices = false
  addStar(agora)
  await vi.advanceTimersByTimeAsync(500)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([])
  agora.has_testing_devices = true
  reportStars(agora)
  // The star won since loading comes on top of the server's count, 5 + 1 = 6, and the pending
  // report starts its wait again, so a single one leaves.
  await synchronize({ 'u-1': { star: 5 }, 'u-2': { star: 4 }, 't-1': { star: 9 } })
  await vi.advanceTimersByTimeAsync(500)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([{ class_id: 7, count: 6 }])
  // Now the count is known, so nothing is added and max(5 + 0, 6) = 6 stays. The student list does
  // take the 5, and u-2, absent from the cache, keeps 4.
  await synchronize({ 'u-1': { star: 5 } })
  expect(agora.students.map(({ star }) => star)).toEqual([5, 4])
  expect(agora.me.star).toBe(6)
})

test.each([
  ['goes on', { current_time: 12, farest_time: 14, next_questions_id: 3, video_id: 31 }, true],
  ['has not begun', { current_time: 0, farest_time: 0, next_questions_id: '', video_id: 31 }, false],
  ['is none of the lesson', { current_time: 12, farest_time: 14, next_questions_id: 3, video_id: 32 }, false],
])('a video that %s', async (_, video, opens) => {
  agora.course_info.video = [{ id: 31, type: 'MAIN' }]
  await synchronize({ 'u-1': { video } })
  expect(agora.course_video_incoming).toBe(opens)
  if (opens) expect(agora.default_course_video).toEqual({ current: 12, farthest: 14, next_question_id: 3 })
})

test('a page that is loaded anew right after an answer does not ask again, nor when the teacher has gone on', async () => {
  const info = {
    ...agora.course_info,
    video: [{ id: 31, type: 'MAIN', pauses: [{ pause_time: '00:12', question_id: 3 }] }],
    question: [{ id: 3 }],
  }
  // Gives the furthest second after a reload at question 3, which stops the video at 12. Once the
  // question is finished this becomes 12 + 1 = 13, past the stop; otherwise it stays 12.
  const furthestOf = async (done: boolean) => {
    Object.assign(agora.course_info, info)
    requestQuestion(agora, 3)
    if (done) skipQuestionsAndWatchVideo(agora)
    agora = newAgoraClass()
    agora.me.id = 'u-1'
    Object.assign(agora.course_info, info)
    await synchronize({
      'u-1': { video: { current_time: 12, farest_time: 12, next_questions_id: 3, video_id: 31 } },
    })
    return agora.default_course_video.farthest
  }
  // The calls run in turn and share what is stored. The third gives 12 again because requesting
  // the question takes back the mark that the second left.
  expect([await furthestOf(false), await furthestOf(true), await furthestOf(false)]).toEqual([12, 13, 12])
  classKeys.waitingCommands.write([{ type: '继续上课' }])
  expect(await furthestOf(false)).toBe(13)
})

test('a task before any video names the course of the questions, and is handed in once', async () => {
  const deliver = vi.fn()
  agora.RTM.client = { deliver } as never
  agora.course_info.question = [{ id: 5, course_id: 90, type: 'FREESTYLE' }]
  await loadMainQuestion(agora, '6')
  expect(agora.doing_exercise).toBe(false)
  await loadMainQuestion(agora, '5')
  expect(agora.is_manipulation).toBe(true)
  // The first call ends the exercise before its first await, so the second returns at once. The
  // course 90 comes from the first question, as no video has run.
  await Promise.all([confirmUploadWork(agora), confirmUploadWork(agora)])
  expect(deliver.mock.calls.map(([{ description }]) => description)).toEqual([
    '自由题||5||u-1',
    '米优星||3||u-1||7||90',
  ])
})

test('a page that is loaded anew has the stars that were still coming, and the task or film that was open', async () => {
  const reload = async () => {
    const { course_info } = agora
    agora = Object.assign(newAgoraClass(), { course_info })
    agora.me.id = 'u-1'
    // With both set to the stored 3, restoreStars finds 3 - 3 = 0 new stars and keeps max(1, 3) =
    // 3. A kept_stars of 0 would give 1 + 3 = 4.
    agora.me.star = agora.kept_stars = classKeys.stars.read() ?? 0
    await synchronize({ 'u-1': { star: 1 } })
  }
  agora.course_info.question = [{ id: 5, type: 'FREESTYLE' }]
  agora.course_info.video = [{ id: 31, type: 'MAIN' }]
  agora.me.star = 1
  // Not awaited: 1 + 2 = 3 is stored at once, but the clock stands still, so the two stars are
  // still coming at the reload.
  void getTestResult(agora, { id: 3, type: 'DANXUAN', status: true, answers: '0-', first: true })
  await loadMainQuestion(agora, '5')
  await reload()
  expect([agora.me.star, agora.current_question?.id, agora.is_manipulation]).toEqual([3, 5, true])
  // The cache names no video, so the stored film opens, and a main question stays closed while a
  // video is incoming.
  watchVideoAndDoExercise(agora, '31')
  await reload()
  expect([agora.course_video_incoming, agora.doing_exercise]).toEqual([true, false])
})

test('a rest counts only outside the device test, and never stays for good', async () => {
  rest(agora, { id: 'u-2', rest: 75 })
  agora.is_testing_devices = true
  rest(agora, { id: 'u-1', rest: 75 })
  expect(agora.rest_cover).toBe(false)
  agora.is_testing_devices = false
  rest(agora, { id: 'u-1', rest: 75 })
  expect([agora.rest_cover, agora.rest_time]).toEqual([true, '01:15'])
  const film = pageLayers.findIndex(({ name }) => name === 'player')
  expect(layerStates(pageLayers, agora, false)[film]).toEqual({ held: true, hidden: false })
  // 75 seconds of rest and 5 of silence make 80,000 ms.
  await vi.advanceTimersByTimeAsync(80_000)
  expect(agora.rest_cover).toBe(false)
})
