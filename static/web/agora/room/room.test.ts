// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import { layerStates } from '../../class-window/layers/layer'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { $vmessage } from '../../shell/services/toast'
import { classLayers } from '../class-layers'
import { openClassPage } from '../class-owners'
import LessonFilm from '../film/LessonFilm.vue'
import type { ClassOwners } from '../use-class'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock('../device-check/computer-state', () => ({ computerState: async () => ({}) }))

let owners: ClassOwners
const emit = vi.fn()
const deliver = vi.fn(async (_message: { description?: string }) => {})
const sent = (event: string) => emit.mock.calls.filter(([name]) => name === event).map(([, { data }]) => data)

/** A page of the class; one that is loaded anew finds what this computer has kept. */
function openPage(lesson: Partial<ClassOwners['connection']['lesson']> = {}): void {
  const before = owners?.connection.lesson
  owners = openClassPage()
  const { connection, people } = owners
  connection.me.id = 'u-1'
  connection.lesson = { ...(before ?? connection.lesson), classId: 7, ...lesson }
  connection.students.push(...['u-1', 'u-2'].map(id => ({ ...connection.me, id })))
  Object.assign(connection.socket, { socket: { emit, connected: true, close() {} } })
  connection.messages.client = { deliver, logout() {} } as never
  people.stars.takeKept()
}
async function synchronize(cache: object) {
  const answer = { id: 'u-1', cache: JSON.stringify(cache) }
  owners.connection.socket.events.emit(events.SYNC_ALL_STATUS, answer)
  await vi.advanceTimersByTimeAsync(0)
}
function testDevices() {
  owners.deviceCheck.run()
  owners.deviceCheck.finish({ result_info: [], ping: 0 })
}

beforeEach(() => {
  vi.useFakeTimers()
  emit.mockClear()
  deliver.mockClear()
  localStorage.clear()
  openPage({ videos: [], questions: [] })
  testDevices()
})
afterEach(() => {
  owners.room.release()
  vi.useRealTimers()
})

test('stars: one report for quick changes, and two grants at a time', async () => {
  const { connection, people } = owners
  people.stars.add()
  await vi.advanceTimersByTimeAsync(200)
  people.stars.add()
  await vi.advanceTimersByTimeAsync(499)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([{ class_id: 7, count: 2 }])

  void people.stars.grant('u-1,u-2,u-9', '3')
  void people.stars.grant('u-2')
  await vi.advanceTimersByTimeAsync(1500)
  expect(people.stars.receivers).toEqual(['u-1', 'u-2', 'u-9', 'u-2'])
  await vi.advanceTimersByTimeAsync(1500)
  expect(people.stars.receivers).toEqual([])
  expect(connection.students.map(({ star }) => star)).toEqual([5, 4])
  expect(sent(events.STU_RECEIVED_REWARDS).at(-1)).toEqual({ class_id: 7, count: 5 })
})

test('a star that comes before the page knows its count takes none away', async () => {
  openPage()
  const { connection, people } = owners
  people.stars.add()
  await vi.advanceTimersByTimeAsync(500)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([])
  testDevices()
  await synchronize({ 'u-1': { star: 5 }, 'u-2': { star: 4 }, 't-1': { star: 9 } })
  await vi.advanceTimersByTimeAsync(500)
  expect(sent(events.STU_RECEIVED_REWARDS)).toEqual([{ class_id: 7, count: 6 }])
  await synchronize({ 'u-1': { star: 5 } })
  expect(connection.students.map(({ star }) => star)).toEqual([5, 4])
  expect(people.stars.shown).toBe(6)
})

test('the round table brings the classmates’ stars up to date, and nothing else', async () => {
  openPage({ videos: [{ id: 31, type: 'MAIN' }] })
  const { connection, film, people } = owners
  connection.students.push({ ...connection.me, id: 'u-3', star: 4 })
  people.stars.askForOthers()
  expect(sent(events.SYNC_ALL_STATUS)).toEqual([{ id: 7 }])
  const video = { current_time: 12, farest_time: 14, next_questions_id: 3, video_id: 31 }
  const cache = { 'u-1': { star: 9, video }, 'u-2': { star: 12 }, 'u-3': { star: 2 } }
  await synchronize(cache)
  expect(connection.students.map(({ star }) => star)).toEqual([0, 12, 4])
  expect([people.stars.shown, film.isOpen]).toEqual([0, false])
  await synchronize(cache)
  expect([people.stars.shown, film.isOpen]).toEqual([9, true])
})

test.each([null, undefined, 'null'])(
  'a class of which the class server keeps %s is back at once',
  async cache => {
    const back = vi.spyOn(owners.room.commands, 'lessonIsBack')
    owners.connection.socket.events.emit(events.SYNC_ALL_STATUS, { id: 'u-1', cache })
    await vi.advanceTimersByTimeAsync(0)
    expect(back).toHaveBeenCalled()
  },
)

test.each([
  ['goes on', { current_time: 12, farest_time: 14, next_questions_id: 3, video_id: 31 }, true],
  ['has not begun', { current_time: 0, farest_time: 0, next_questions_id: '', video_id: 31 }, false],
  ['is none of the lesson', { current_time: 12, farest_time: 14, next_questions_id: 3, video_id: 32 }, false],
])('a video that %s', async (_, video, opens) => {
  openPage({ videos: [{ id: 31, type: 'MAIN' }] })
  await synchronize({ 'u-1': { video } })
  expect(owners.film.isOpen).toBe(opens)
  const [currentTime, limitTime] = opens ? [12, 14] : [0, 0]
  expect(owners.film.place).toMatchObject({ currentTime, limitTime })
})

test('a page that is loaded anew right after an answer does not ask again, nor when the teacher has gone on', async () => {
  openPage({
    videos: [{ id: 31, type: 'MAIN', pauses: [{ pause_time: '00:12', question_id: 3 }] }],
    questions: [{ id: 3 }],
  })
  const limitOf = async (done: boolean) => {
    owners.film.stopAt(3)
    if (done) owners.film.skipQuestion()
    openPage()
    await synchronize({
      'u-1': { video: { current_time: 12, farest_time: 12, next_questions_id: 3, video_id: 31 } },
    })
    return owners.film.place.limitTime
  }
  expect([await limitOf(false), await limitOf(true), await limitOf(false)]).toEqual([12, 13, 12])
  classKeys.waitingCommands.write([{ type: '继续上课' }])
  expect(await limitOf(false)).toBe(13)
})

test('the film stands at each stop until its question is done, and another one takes its place', () => {
  openPage({
    videos: [
      { id: 31, type: 'MAIN', pauses: [{ pause_time: '00:12', question_id: 3 }] },
      { id: 32, type: 'MAIN' },
    ],
    questions: [{ id: 3, type: 'FREESTYLE' }],
  })
  const { film, questions, work } = owners
  film.open('31')
  const player = {
    isPlaying: true,
    isStopped: false,
    play: vi.fn((_second?: number) => void (player.isPlaying = true)),
    pause: vi.fn((_second?: number) => void (player.isPlaying = false)),
  }
  film.player = player
  const tick = (current: number) => film.tick({ current, total: 60 })
  tick(11)
  expect(player.pause).not.toHaveBeenCalled()
  // A busy computer notices late.
  tick(14)
  expect([player.pause.mock.lastCall, questions.current?.id]).toEqual([[12], 3])
  // Whoever lets it play, it goes no further.
  film.play()
  tick(13)
  expect(player.isPlaying).toBe(false)
  // The stretch before it plays again, and the task comes back.
  film.replay()
  expect([player.play.mock.lastCall, work.readsTask]).toEqual([[0], false])
  tick(12)
  expect([player.isPlaying, work.readsTask]).toEqual([false, true])
  film.skipQuestion()
  tick(13)
  expect([player.isPlaying, questions.isOpen]).toEqual([true, false])
  film.open('32')
  expect([film.video?.id, film.stops]).toEqual([32, []])
})

test('a question is not left alone with the stage in full screen: some are answered in the chat', () => {
  openPage({ videos: [{ id: 31, type: 'MAIN' }], questions: [{ id: 3, type: 'SIKAO' }] })
  const leaveFullScreen = vi.fn()
  owners.work.ide = { leaveFullScreen } as never
  owners.film.open('31')
  owners.film.stopAt(3)
  expect(leaveFullScreen).toHaveBeenCalledOnce()
  owners.work.ide = null
})

test('each new connection hears again which question is open, or that the video has ended', () => {
  openPage({ videos: [{ id: 31, type: 'MAIN', name: '小猫' }], questions: [{ id: 3, type: 'SIKAO' }] })
  const { connection, film } = owners
  const connect = () => {
    emit.mockClear()
    connection.socket.events.emit('connect')
    return emit.mock.calls.map(([event, { data }]) => [event, data])
  }
  expect(connect()).toEqual([])
  film.open('31')
  expect(connect()).toEqual([])
  film.stopAt(3)
  expect(connect()).toEqual([[events.STU_DOING_EXERCISE, { class_id: 7, question_id: 3 }]])
  film.skipQuestion()
  expect(connect()).toEqual([])
  film.ended()
  expect(connect()).toEqual([[events.STU_FINISHED_COURSE, { class_id: 7, name: '小猫' }]])
})

test('a task before any video names the course of the questions, and is handed in once', async () => {
  openPage({ questions: [{ id: 5, course_id: 90, type: 'FREESTYLE' }] })
  const { film, questions, work } = owners
  await film.askMainQuestion('6')
  expect(questions.isOpen).toBe(false)
  await film.askMainQuestion('5')
  expect(work.hasTask).toBe(true)
  await Promise.all([work.handIn(), work.handIn()])
  expect(deliver.mock.calls.map(([{ description }]) => description)).toEqual([
    '自由题||5||u-1',
    '米优星||3||u-1||7||90',
  ])
})

test('a page that is loaded anew has the stars that were still coming, and the task or film that was open', async () => {
  const reload = async () => {
    openPage()
    await synchronize({ 'u-1': { star: 1 } })
  }
  openPage({ questions: [{ id: 5, type: 'FREESTYLE' }], videos: [{ id: 31, type: 'MAIN' }] })
  owners.people.stars.add()
  void owners.questions.answer({ id: 3, type: 'DANXUAN', right: true, answers: '0-', first: true })
  await owners.film.askMainQuestion('5')
  await reload()
  const { people, questions, work } = owners
  expect([people.stars.shown, questions.current?.id, work.hasTask]).toEqual([3, 5, true])
  owners.film.open('31')
  await reload()
  expect([owners.film.isOpen, owners.questions.isOpen]).toEqual([true, false])
})

test('the student hears when the kept work of the class cannot be opened', async () => {
  const told = vi.spyOn($vmessage, 'error')
  const loadLocalProject = () => Promise.reject(new Error('damaged'))
  owners.work.ide = { loadLocalProject, addListener() {}, release() {} } as never
  await owners.work.openKept()
  expect(told.mock.calls).toEqual([['上次的作品载入失败']])
})

test('whoever works on alone while the IDE still loads finds the kept work in it', async () => {
  const { room, work } = owners
  const loadLocalProject = vi.fn(async () => true)
  vi.spyOn($Ajax, 'GetClassInfo').mockRejectedValueOnce(new Error('away'))
  let loaded = () => {}
  vi.spyOn(work, 'awaitIde').mockReturnValue(new Promise(done => (loaded = done)))
  room.open()
  await vi.advanceTimersByTimeAsync(1000)
  boxQueue.cancel()
  await vi.advanceTimersByTimeAsync(0)
  work.ide = { loadLocalProject, addListener() {}, release() {} } as never
  loaded()
  await vi.advanceTimersByTimeAsync(0)
  expect(loadLocalProject).toHaveBeenCalledOnce()
})

test('nothing is said of the other page any more when the student comes back into class here', async () => {
  const { connection, room } = owners
  connection.messages.client!.leaveChannel = async () => {}
  connection.messages.events.emit('kickedOut')
  await vi.advanceTimersByTimeAsync(1000)
  expect(box.value).toMatchObject({ visible: true, request: { msg: '账号在其他地方登录，请关闭页面' } })
  room.release()
  expect(box.value.visible).toBe(false)
})

test.each([
  ['works alone meanwhile', true, ['open', 'keep', 'leave']],
  ['has not answered', false, ['leave']],
])('whoever %s leaves a lesson that is over with the work that is open', async (_, isAlone, expected) => {
  const { room, work } = owners
  const steps: string[] = []
  const step = (name: string) => async () => steps.push(name) > 0
  vi.spyOn(work, 'awaitIde').mockResolvedValue()
  Object.assign(WebRouter, { replace: step('leave') })
  const ide = { loadLocalProject: step('open'), makeRoom: step('keep'), addListener() {}, release() {} }
  work.ide = ide as never
  vi.spyOn($Ajax, 'GetClassInfo')
    .mockRejectedValueOnce(new Error('away'))
    .mockResolvedValueOnce({ study_schedule: {} })
  localStorage.setItem('user', '{"id":1}')
  room.open()
  await vi.advanceTimersByTimeAsync(1000)
  if (isAlone) boxQueue.cancel()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(steps).toEqual(expected)
})

test('a rest counts only outside the device check, and never stays for good, also over a sleep', async () => {
  const { connection, deviceCheck, room } = owners
  const rest = (id: string) => connection.socket.events.emit(events.REST_TIME_UPDATE, { id, rest: 75 })
  rest('u-2')
  deviceCheck.again()
  rest('u-1')
  expect(room.rest.left).toBe(0)
  deviceCheck.finish({ result_info: [], ping: 0 })
  rest('u-1')
  expect(room.rest.left).toBe(75)
  const film = classLayers.findIndex(({ component }) => component === LessonFilm)
  expect(layerStates(classLayers, undefined, false)[film]).toEqual({ held: true, hidden: false })
  await vi.advanceTimersByTimeAsync(80_000)
  expect(room.rest.left).toBe(0)
  rest('u-1')
  vi.setSystemTime(Date.now() + 80_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect(room.rest.left).toBe(0)
})

test('a voice note that is being spoken is sent before the page is loaded anew', async () => {
  const { chat, connection, room } = owners
  const reload = vi.fn()
  vi.stubGlobal('location', { reload })
  let arrive = (_: object) => {}
  const createUploadMediaMessage = () => new Promise<object>(done => (arrive = done))
  const sendMessage = vi.fn(async () => true)
  Object.assign(connection.messages.client!, { createUploadMediaMessage, sendMessage })
  chat.notes.add(() => void chat.sendVoice({ length: 3, result: new Blob() }, false))
  void room.reload()
  await vi.advanceTimersByTimeAsync(4000)
  expect(reload).not.toHaveBeenCalled()
  arrive({})
  await vi.advanceTimersByTimeAsync(500)
  expect([sendMessage.mock.calls.length, reload.mock.calls.length]).toEqual([1, 1])
  vi.unstubAllGlobals()
})

test('after a reload those sit at the round table whom the teacher has named', async () => {
  // Each page tells the class server by itself that it sits there.
  const sits = { is_in_round_table: true }
  for (const [members, list] of [
    ['u-1,u-2,', ['u-1', 'u-2']],
    ['quit', []],
  ] as const) {
    owners.people.table.change(true, members)
    openPage()
    await synchronize({ 'u-1': sits, 'u-2': sits, 'u-3': sits })
    await vi.advanceTimersByTimeAsync(1000)
    expect(owners.people.table.invites).toBe(list.length > 0)
    expect(owners.steering.tableMembers).toEqual(list)
  }
})
