// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RoomStatusData, SocketAnswer } from '#common/school/class-socket'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { RaiseHandState } from '../../shell/vocabulary/classroom'
import { openClassPage } from '../class-owners'
import type { People } from '../people/people'
import type { Steering } from '../steering/steering'
import type { ClassSocket } from './class-socket'

/** The connection, with a class server at its other end that answers as the test says. */
const line = vi.hoisted(() => {
  // Keeps one handler for each event: a second `on` for the same event replaces the first.
  const handlers = new Map<string, (payload?: unknown, answer?: unknown) => void>()
  return {
    id: undefined as string | undefined,
    connected: false,
    io: { opts: { transports: ['websocket', 'polling'] } },
    sent: [] as [event: string, data: never][],
    answers: {} as Record<string, (data: never) => unknown>,
    on: (event: string, handler: () => void) => handlers.set(event, handler),
    // Leaves the handlers in place; it returns the line only so that calls can be chained.
    off: () => line,
    close: () => line.cut(),
    // Measures no time. A test plays a timeout by letting an answer be an `Error`.
    timeout: () => line,
    emit: (event: string, data: never) => void line.sent.push([event, data]),
    // Records the message before answering, so that failed tries are counted too. An `Error` is
    // thrown, and an event without a prepared answer succeeds with code 0.
    async emitWithAck(event: string, data: never) {
      line.sent.push([event, data])
      const answer = line.answers[event]?.(data)
      if (answer instanceof Error) throw answer
      return answer ?? { code: 0 }
    },
    happens: (event: string, payload?: unknown, answer = () => {}) => handlers.get(event)?.(payload, answer),
    // Sets the id and the state before the handler runs, as the handler may read them.
    open(id: string) {
      Object.assign(line, { id, connected: true })
      line.happens('connect')
    },
    // Reconnecting by the client's own call succeeds at once, under the id `again`.
    connect: () => line.open('again'),
    cut(reason?: string) {
      Object.assign(line, { id: undefined, connected: false })
      line.happens('disconnect', reason)
    },
  }
})
// Vitest moves these mocks above the imports, which is why `line` has to be made with
// `vi.hoisted`.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock('socket.io-client', () => ({ io: () => line }))

let steering: Steering
let people: People
let socket: ClassSocket

beforeEach(() => {
  // The moment is fixed because the row for a raised hand without its moment expects exactly this
  // time, in seconds.
  vi.useFakeTimers({ now: new Date('2026-03-04T18:00:00Z') })
  setActivePinia(createPinia())
  useRootStore().token = 'first'
  // All tests share the one line, so its record, answers and transports are put back before each.
  line.sent.length = 0
  line.answers = {}
  line.io.opts.transports = ['websocket', 'polling']
  useRootStore().setUser({ id: 7 })
  const { connection, media, ...owners } = openClassPage('scratch')
  connection.roomId = 50
  connection.setTeacher({ id: 3, name: '小鹿老师' })
  connection.messages.ready = true
  // One true and one false, so that the join test can tell the 1 of the camera from the 0 of the
  // microphone.
  Object.assign(media.deviceStatus, { auto_check_camera: true, auto_check_mic: false })
  steering = owners.steering
  people = owners.people
  socket = connection.socket
  // Doesn't connect yet: each test decides with `line.open` when the connection stands, or leaves
  // it down.
  socket.open()
})
afterEach(async () => {
  // Ends the socket while the fake clock still runs, before the real timers return.
  await socket.end()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const sent = (event: string) => line.sent.filter(([name]) => name === event).map(([, data]) => data)
const joined = (roomStatus?: RoomStatusData): SocketAnswer => ({ code: 0, data: { roomStatus } })

test('joins until the server agrees, with the token of the moment, once for each connection', async () => {
  // Two refusals of different kinds, a code and a thrown error, come before the agreement. Once
  // the list is empty, each further join succeeds.
  const answers = [{ code: 401 }, new Error('timeout'), joined({ studentStatus: { version: 4 } })]
  line.answers.join = () => answers.shift() ?? joined()
  line.open('a')
  // One millisecond before the next try is due. The token changes now, and the second join has to
  // carry the new one.
  await vi.advanceTimersByTimeAsync(2999)
  useRootStore().token = 'second'
  await vi.advanceTimersByTimeAsync(1)
  // The connection is lost while the next try waits, and comes back before it is due.
  line.cut()
  expect(socket.status).toBe(false)
  line.open('b')
  // Longer than the three seconds after which the interrupted try was due. A fourth join here
  // would mean that it had outlived its connection.
  await vi.advanceTimersByTimeAsync(4000)
  expect(sent('join')).toMatchObject([{ token: 'first' }, { token: 'second' }, { token: 'second' }])
  expect(sent('join')[0]).toMatchObject({ roomId: 50, userId: 'u-7', role: 'audience', appid: 1 })
  expect([socket.status, steering.version]).toEqual([true, 4])
  // One message can carry several records in an array, hence `flat`.
  expect(sent('RSC').flat()).toMatchObject([
    { type: 'RSC', operation: 'imState', data: 'Login', userId: 'u-7' },
    { type: 'RPC', operation: 'addGroupChat', data: { id: 7, autoCheckCamera: 1, autoCheckMic: 0 } },
  ])
  await vi.advanceTimersByTimeAsync(5000)
  // Nine seconds after the successful join exactly one of these has gone out, with the version 4
  // that the join brought.
  expect(sent('CRV')).toEqual([{ studentStatusVersion: 4 }])
})

test('whom the server sends away comes again, unless the class is over', async () => {
  line.open('a')
  line.cut('io server disconnect')
  await vi.advanceTimersByTimeAsync(3000)
  expect([socket.status, sent('join').length]).toEqual([true, 2])

  // A server that starts anew first refuses the student, and then sends the page away.
  const answers = [{ code: 500 }]
  // Refuses only the next join; those after it succeed.
  line.answers.join = () => answers.shift() ?? joined()
  line.open('b')
  await vi.advanceTimersByTimeAsync(1000)
  line.cut('io server disconnect')
  await vi.advanceTimersByTimeAsync(3000)
  // Two joins from before, the refused one and a single one after coming back make four. A retry
  // left over from the refusal would make five.
  expect([socket.status, sent('join').length]).toEqual([true, 4])

  line.cut('io server disconnect')
  // Ending within the three seconds before the return must cancel it, so the count stays at four.
  await socket.end()
  await vi.advanceTimersByTimeAsync(3000)
  expect(sent('join')).toHaveLength(4)
})

test('the twelfth failure in a row leads to long polling, for good', () => {
  const log = vi.spyOn($tracker, 'info')
  for (let failure = 0; failure < 11; failure++) line.happens('connect_error')
  expect(line.io.opts.transports).toEqual(['websocket', 'polling'])
  line.happens('connect_error')
  expect(line.io.opts.transports).toEqual(['polling'])
  line.open('a')
  expect(log.mock.lastCall?.[0].message).toBe('socket连接成功(polling)')
  // Twelve failures leave the count at 11, and the successful connection doesn't set it back.
  expect(socket.initErrorCount).toBe(11)
})

test('progress with the video goes out once a second, and nothing of it is lost', async () => {
  line.open('a')
  await vi.advanceTimersByTimeAsync(0)
  // These values give the server nothing to learn, so two seconds pass without a message.
  socket.sendVideoInfo({ end: false, currTime: 0 })
  await vi.advanceTimersByTimeAsync(2000)
  expect(sent('video')).toEqual([])

  socket.sendVideoInfo({ currTime: 3 })
  await vi.advanceTimersByTimeAsync(200)
  // Comes 200 milliseconds after the first change, within the same second, so it has to wait for
  // the next message.
  socket.sendVideoInfo({ currTime: 3, questionId: 12 })
  await vi.advanceTimersByTimeAsync(800)
  expect(sent('video')).toEqual([{ currTime: 3, version: 0 }])
  await vi.advanceTimersByTimeAsync(1000)
  // Only what has changed goes out: the time is still 3 and is left out, and the version rises
  // from 0 to 1.
  expect(sent('video').slice(1)).toEqual([{ questionId: 12, version: 1 }])

  line.cut()
  socket.sendVideoInfo({ currTime: 4 })
  await socket.sendVideo({ pause: true })
  await vi.advanceTimersByTimeAsync(3000)
  // While the line is down `videoInfo` keeps the 3 and nothing is sent; the 4 and the pause wait.
  expect([socket.videoInfo.currTime, sent('video').length]).toEqual([3, 2])
  line.open('b')
  await vi.advanceTimersByTimeAsync(2000)
  // What was told before may have got lost with the connection.
  expect(sent('video')[2]).toEqual({ currTime: 3, questionId: 12, version: 0 })
  // Merging the later messages in order leaves open how the changes are spread over them, and
  // checks only what the server knows in the end.
  expect(Object.assign({}, ...sent('video').slice(3))).toEqual({ currTime: 4, pause: true, version: 2 })
})

test('the end of the video is not taken back by what waited before it', async () => {
  line.open('a')
  await vi.advanceTimersByTimeAsync(0)
  // Set by hand, so that the `end: false` below differs from it and would be sent as a change.
  socket.videoInfo.end = true
  socket.sendVideoInfo({ currTime: 8, end: false })
  socket.sendVideoInfo({ currTime: 9, end: false, buffer: 3 })
  await socket.sendVideo({ currTime: 0, end: true })
  await vi.advanceTimersByTimeAsync(3000)
  // The direct message wins for `currTime` and `end`, while `buffer`, which it doesn't mention,
  // still arrives from what waited.
  expect(Object.assign({}, ...sent('video'))).toMatchObject({ currTime: 0, end: true, buffer: 3 })
})

/**
 * Student 7 is the one signed in. Standing in `rUnicomList` leaves the microphone on even if the
 * record says false; with a seat in `rList` alone it is off, as the test after this table shows.
 */
const lists = { rList: [7, 8], rUnicomList: [{ userId: 7 }] }

test.each<[string, RoomStatusData, { people?: object; [field: string]: unknown }]>([
  ['no newer record', { studentStatus: { version: 5, lock: true }, ...lists }, { lock: false }],
  ['a record without a status', lists, { version: 5 }],
  ['a newer one', { studentStatus: { version: 6, lock: true } }, { lock: true, version: 6 }],
  [
    'the microphone',
    { studentStatus: { version: 6, studentAudioStatus: false } },
    { studentAudioStatus: false },
  ],
  [
    'the microphone at the round table',
    { studentStatus: { version: 6, studentAudioStatus: false }, ...lists },
    { studentAudioStatus: true },
  ],
  [
    'stars',
    {
      studentStatus: { version: 6 },
      publicList: [{ id: 7, integrals: 3, roleType: null, integralsSkip: null }],
    },
    { people: { stars: { count: 3, kind: 0 } } },
  ],
  [
    'a hand that the teacher holds up',
    { studentStatus: { version: 6, raiseHandStatus: 1, raiseHandTime: 1_000 } },
    { people: { hand: { state: 1, raisedAt: 1_000 } } },
  ],
  [
    'a raised hand without its moment',
    { studentStatus: { version: 6, raiseHandStatus: 1 } },
    { people: { hand: { raisedAt: Date.parse('2026-03-04T18:00:00Z') / 1000 } } },
  ],
  [
    'unknown fields',
    { studentStatus: { version: 6, events: null } as never, channel: 1 } as never,
    { events: expect.anything(), channel: expect.any(Object) },
  ],
])('applies a record: %s', (_name, record, { people: others = {}, ...expected }) => {
  // The base for every row: a record of version 5 is not newer and is ignored, one of version 6 is
  // applied.
  steering.version = 5
  const answer = vi.fn()
  line.happens('RSC', record, answer)
  // The server gets its answer for each record, even for one that is ignored as too old.
  expect(answer).toHaveBeenCalled()
  expect(steering).toMatchObject(expected)
  // Rows without `people` compare with an empty object, which matches anything.
  expect(people).toMatchObject(others)
})

test('after the round table the microphone is as the teacher has told it last, there or before', () => {
  let version = 5
  const heard = (studentStatus: object, rList: number[]) => {
    // The version rises with each call, since a record that isn't newer would be ignored.
    line.happens('RSC', { studentStatus: { version: ++version, ...studentStatus }, rList })
    return steering.studentAudioStatus
  }
  const muted = { studentAudioStatus: false }
  // Taking a seat turns the microphone off, and leaving the table brings back the earlier true.
  expect([heard({}, [7]), heard({}, [])]).toEqual([false, true])
  // Muted while seated, the student stays muted after leaving, though the last record says nothing
  // of the microphone.
  expect([heard(muted, [7]), heard({}, [])]).toEqual([false, false])
})

test('who waits for the microphone stands in the order of asking; an emptied list may come as null', () => {
  const push = (version: number, rRaiseList: unknown) =>
    line.happens('RSC', { studentStatus: { version }, rRaiseList })
  push(1, [
    { userId: 7, timeStamp: 20 },
    { userId: 8, timeStamp: 10 },
  ])
  // The list arrives with 7 first, but 8 asked at 10 and 7 at 20, so 8 stands in front.
  expect(steering.roomStatus.rRaiseList.map(({ userId }) => userId)).toEqual([8, 7])
  expect(steering.roomStatus.isInRRaiseList).toBe(true)
  push(2, null)
  expect(steering.roomStatus.isInRRaiseList).toBe(false)
})

test('a hand that the server has not seen goes down again', async () => {
  // No connection has been opened in this test, so the report can't reach the server.
  await expect(people.hand.raise()).rejects.toThrow()
  expect(people.hand.state).toBe(RaiseHandState.disconnect)
  await steering.joined()
  // Nothing was sent at all, not even later by `joined`: a failed hand isn't raised again by
  // itself.
  expect(line.sent).toEqual([])

  line.open('a')
  line.answers.RSC = () => ({ code: 0, data: { version: 9 } })
  await people.hand.raise()
  // The server's answer carries a version too, and `steering` takes it over from there.
  expect([people.hand.state, steering.version]).toEqual([RaiseHandState.start, 9])
})
