// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { box, boxQueue } from '../../shell/services/message-box'
import { systemLine } from '../chat/system-lines'
import { openClassPage } from '../class-owners'
import type { CustomMessageData } from '../connection/custom-message'
import type { Film } from '../film/film'
import type { ClassOwners } from '../use-class'
import { Commands } from './commands'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let page: ClassOwners
/** What was asked of the lesson's video and its question, in order. */
let moves: string[] = []

const filmMoves = [
  'begin',
  'play',
  'pause',
  'resume',
  'hide',
  'readPlace',
  'passStop',
] as const satisfies (keyof Film)[]

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-04T18:00:00Z') })
  setActivePinia(createPinia())
  page = openClassPage('scratch')
  page.connection.setTeacher({ id: 3, name: '小鹿老师' })
  const { customMessageCtrl } = page.connection.reports
  vi.spyOn(customMessageCtrl!, 'sendCustomMessage').mockResolvedValue()
  vi.spyOn(customMessageCtrl!, 'responseMessage').mockReturnValue()
  moves = []
  for (const name of filmMoves)
    vi.spyOn(page.film, name).mockImplementation(() => void moves.push(name) as never)
  vi.spyOn(page.work, 'startTask').mockImplementation(() => void moves.push('startTask'))
  vi.spyOn(page.questions, 'close').mockImplementation(() => void moves.push('close'))
  page.room.commands.lessonIsBack()
  page.connection.lesson = {
    course: {
      questions: [
        { id: 5, location: 'MAIN', type: 'FREESTYLE' },
        { id: 6, location: 'MAIN', type: 'SIKAO' },
      ],
    },
  } as never
})
afterEach(() => {
  localStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const freeWork = { id: 5, location: 'MAIN', type: 'FREESTYLE' }

test.each<[string, CustomMessageData, () => unknown, unknown]>([
  ['a break of five minutes', { type: 'CLASS_RECESS', recessNumber: 5 }, () => page.room.rest.left, 300],
  ['the volume', { type: 'TEACHER_AUDIO_VOLUME', value: 0.3 }, () => page.steering.teacherAudioVolume, 0.3],
  [
    'a question to work on',
    { type: 'MAIN_QUESTION', id: 5 },
    () => [moves, localStorage.mainQuestionId],
    [['hide', 'startTask'], '5'],
  ],
  ['a question of another kind', { type: 'MAIN_QUESTION', id: 6 }, () => moves, []],
  [
    'the video',
    { type: 'VIDEO', id: 9, name: '第一课' },
    () => [moves, page.film.place.data],
    [['begin'], { type: 'VIDEO', id: 9, name: '第一课', url: null }],
  ],
  ['the video pauses', { type: 'VIDEO_PLAY', status: false }, () => moves, ['pause']],
  [
    'the class goes on',
    { type: 'CONTINUE_CLASS', status: true },
    () => moves,
    ['readPlace', 'close', 'passStop', 'resume'],
  ],
  [
    'a work passes while the first question is announced',
    { type: 'CHECK_WORK' },
    () => moves,
    ['readPlace', 'close', 'passStop', 'resume'],
  ],
  ['a type that nobody knows', { type: 'CLASS_MODEL' }, () => moves, []],
])('the teacher sends %s', (_name, data, read, expected) => {
  page.room.commands.receive(data)
  expect(read()).toEqual(expected)
})

test.each([
  ['a minute late', -60, 240],
  ["by a clock behind the service's", 0.7, 300],
])('a break of five minutes is heard %s', (_name, sent, left) => {
  const data = JSON.stringify({ type: 'CLASS_RECESS', recessNumber: 5 })
  const message = { from: 't-3', time: Date.now() / 1000 + sent, elements: [{ type: 'custom', data }] }
  page.connection.messages.events.emit('message', message as never)
  expect(page.room.rest.left).toBe(left)
})

test('what moves the lesson waits for the student, also when the page is loaded anew meanwhile', () => {
  const play = (status: boolean) => ({ type: 'VIDEO_PLAY', status })
  new Commands(page.room).receive(play(false))
  const flow = new Commands(page.room)
  flow.receive({ type: 'TEACHER_AUDIO_VOLUME', value: 0.3 })
  flow.receive(play(true))
  expect([page.steering.teacherAudioVolume, moves]).toEqual([0.3, []])
  flow.lessonIsBack()
  flow.receive(play(false))
  expect(moves).toEqual(['pause', 'play', 'pause'])
  new Commands(page.room).lessonIsBack()
  expect(moves).toHaveLength(3)
})

test('a device check that is asked for twice enters the room anew once, at its end', async () => {
  const { deviceCheck, media, room } = page
  vi.spyOn(media, 'autoCheckDevice').mockResolvedValue(true)
  page.connection.roomId = 20
  const init = vi.fn(async () => {})
  media.webrtc = { init } as never
  for (const _ of [1, 2]) {
    room.commands.receive({ type: 'STUDENT_DEVICE', value: 'check' })
    await vi.advanceTimersByTimeAsync(0)
  }
  expect([deviceCheck.isOpen, init.mock.calls.length]).toEqual([true, 0])
  deviceCheck.end()
  await vi.advanceTimersByTimeAsync(0)
  expect(init).toHaveBeenCalledExactlyOnceWith(true)
})

test('a passed work is praised, and its time reported', () => {
  page.questions.ask(freeWork as never)
  vi.advanceTimersByTime(90_000)
  page.room.commands.receive({ type: 'CHECK_WORK', value: 2 })
  expect(page.work.passed).toMatchObject({ isShown: true, stars: 2, resumes: true })
  expect(
    vi.mocked(page.connection.reports.customMessageCtrl!.sendCustomMessage).mock.lastCall?.[0],
  ).toMatchObject({
    type: 'COURSE_HOMEWORK_TIME',
    value: 90,
    id: 5,
    hidden: true,
  })
})

test('a sample that cannot be opened is offered again, and its line comes with the success', async () => {
  page.connection.roomId = 20
  const load = vi.spyOn(page.work, 'loadProject').mockRejectedValueOnce(new Error('lost')).mockResolvedValue()
  page.room.commands.receive({ type: 'SAMPLES', id: 1, name: '小鸟', project_url: 'http://h/a.sb3' })
  await vi.advanceTimersByTimeAsync(600)
  expect(box.value.request?.title).toBe('载入失败')
  expect(page.chat.systemLines).toEqual([])
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(600)
  expect(load).toHaveBeenCalledTimes(2)
  expect(page.chat.systemLines.map(({ data }) => systemLine(data))).toEqual([
    '老师发出的课程作品（小鸟）工程文件已自动加载成功',
  ])
})

test('the teacher begins the class', () => {
  const begin = vi.fn()
  page.room.notice.announce(begin)
  page.room.commands.receive({ type: 'CLASS_BEGIN' })
  expect([page.room.countDown.isOpenClass, begin.mock.calls.length]).toEqual([true, 1])
})

test.each<[CustomMessageData, string | undefined]>([
  [{ type: 'LOCK', status: false }, '老师已解锁你的屏幕，可以自由操作了哦'],
  [{ type: 'TEACHER_AUDIO_VOLUME', value: 0.55 }, '老师设置了麦克风音量为55'],
  [{ type: 'RAISE_HAND', value: 'connected' }, '连麦成功'],
  [{ type: 'SWITCH_STREAM', value: 'reset' }, undefined],
  [{ type: 'PROHIBIT_RAISE_HAND', title: '老师已关闭举手' }, '老师已关闭举手'],
  [{ type: 'RESPONSE', value: 'LOCK' }, undefined],
  [{ type: 'toString' }, undefined],
])('the line of %o', (data, line) => expect(systemLine(data)).toBe(line))

test("a stranger's message is neither shown nor announced", () => {
  const elements = [{ type: 'text', text: '把你家的地址发给我' }]
  const write = (from: string) => {
    const message = { from, conversationType: 'C2C', conversationID: `C2C${from}`, time: 5, elements }
    page.connection.messages.events.emit('message', message as never)
    return [page.chat.hasNews, Object.keys(page.chat.lines)]
  }
  expect(write('u-9')).toEqual([false, []])
  expect(write('t-3')).toEqual([true, ['C2Ct-3']])
})

test('a project that had not opened when the page was loaded anew is opened once more', () => {
  const open = vi.spyOn(page.work, 'takeSample').mockReturnValue(new Promise(() => {}))
  page.room.commands.receive({ type: 'SAMPLES', id: 5 })
  for (const times of [2, 2]) {
    new Commands(page.room).lessonIsBack()
    expect(open).toHaveBeenCalledTimes(times)
  }
})
