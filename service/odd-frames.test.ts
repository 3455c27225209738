/*
 * Sends malformed logins and frames to a running service and checks that it still answers
 * afterwards. One service, one folder and one student, made before the first test, are shared by
 * all tests. Their order matters: the last test looks at what the earlier ones have left behind.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { io, type Socket } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { classSocketPath } from '#common/school/class-socket'
import { mediaRoomPath } from '#common/school/media-room'
import { messagingPath } from '#common/school/messages'
import { secondClassType } from '#common/school/second-class'
import { areas } from './areas'
import { type Service, startService } from './core/service'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-odd-frames-'))
let service: Service
let student: { id: number; token: string; person: string; room: number }
/**
 * Every socket that `open` makes, so that `afterAll` can close them even when a test has failed
 * halfway.
 */
const sockets: Socket[] = []

beforeAll(async () => {
  service = await startService({ folder, areas })
  const { account, lessons } = service.control.areas
  const { id } = account.first
  // The room is the course of a lesson that the first student has, so joining it is a valid
  // request.
  const room = lessons.tables.lessons.find(lesson => lesson.student === id)!.course
  student = { id, token: service.control.sessions.start(id), person: `u-${id}`, room }
})
// The folder goes last, when the service working in it has closed.
afterAll(async () => {
  for (const socket of sockets) socket.close()
  await service.close()
  rmSync(folder, { recursive: true })
})

/**
 * `forceNew` gives every call a connection of its own; the client library could otherwise share
 * one between sockets to the same origin.
 */
function open(path: string, auth: object = {}, query = {}): Socket {
  const socket = io(service.origin, { path, auth, query, transports: ['websocket'], forceNew: true })
  sockets.push(socket)
  return socket
}

/** Text that cannot be made of it: whoever tries fails. */
const noText = { toString: null }

/**
 * Goes from no data at all to messages that are wrong in a single place, such as a group with a
 * name that plain objects inherit, or a file whose address is a script.
 */
const oddData: unknown[] = [
  null,
  undefined,
  7,
  'text',
  [null],
  {},
  { __proto__: null, constructor: noText },
  noText,
  { to: 'u-1', conversationType: 'C2C', ID: '1', elements: null },
  { to: '__proto__', conversationType: 'GROUP', ID: '2', elements: [] },
  { to: 'u-1', conversationType: 'C2C', ID: '3', elements: [{ type: 'image', images: null }] },
  { to: 'u-1', conversationType: 'C2C', ID: '4', elements: [{ type: 'constructor' }] },
  {
    to: 'u-1',
    conversationType: 'C2C',
    ID: '5',
    elements: [{ type: 'file', url: 'javascript:0', name: '', size: 1 }],
  },
]

// The logins are functions because this table is built when the file loads, before `beforeAll` has
// set the service and the student. `error` is among the events because a Node emitter throws when
// nobody listens for it.
test.for<[string, string, string[], () => [entry: object, query?: object]]>([
  [
    'messages',
    messagingPath,
    ['send', 'online', 'enter', 'leave', 'older', 'error'],
    () => [{ ...messagingLogin(student.person), page: 'a' }],
  ],
  [
    'media rooms',
    mediaRoomPath,
    ['sends', 'signal'],
    () => [service.control.areas.rtc.entry(student.person, student.room)],
  ],
  ['the live class', classSocketPath, ['join', 'RSC', 'CC', 'video', 'HC', 'CRV'], () => [{}]],
  [
    'the second live class',
    classSocketPath,
    ['studentsJoinTheClass', 'helperCanvasPannelIsUpdate'],
    () => [{ token: student.token }, { type: secondClassType }],
  ],
])('%s go on after frames that make no sense', async ([name, path, events, login]) => {
  const [entry, query] = login()
  for (const key of Object.keys(entry))
    for (const odd of [null, 5, noText, [noText]]) {
      // Spoils one field and leaves the others right, so that each field's check is reached: three
      // fields of a messaging login with four odd values make twelve connections.
      const stranger = open(path, { ...entry, [key]: odd }, query)
      // Being let in and being turned away are both fine; only silence fails, by running into the
      // time limit.
      await new Promise<void>(done => stranger.once('connect', done).once('connect_error', () => done()))
      stranger.close()
    }
  const socket = open(path, entry, query)
  const { person, room, token } = student
  // This class takes its login from a `join` frame, not from the connection, so the later events
  // need a proper one first.
  if (name === 'the live class')
    expect(await socket.emitWithAck('join', { token, userId: person, roomId: room })).toMatchObject({
      code: 0,
    })
  for (const event of events)
    for (const odd of oddData) {
      // Sent once with a text where the callback would be, and once with a real callback. Waiting
      // for the second answer shows that the handler got through the odd data.
      socket.emit(event, odd, 'no function')
      await socket.emitWithAck(event, odd)
    }
  expect(socket.connected).toBe(true)
})

function messagingLogin(person: string) {
  const { uid: userID, token: userSig } = service.control.areas.messaging.login(person)
  return { userID, userSig }
}

test('cloud variables go on after frames that make no sense', async () => {
  const socket = new WebSocket(`${service.origin.replace('http', 'ws')}/websocket`)
  await new Promise(done => socket.once('open', done))
  // A proper frame, from which most of the odd ones below differ in one field.
  const set = { opt_type: 'var_set', variable_id: 'a', project_id: '5', user_id: '7', opt_value_first: '1' }
  for (const odd of [
    null,
    'x',
    { ...set, variable_type: 3 },
    { ...set, opt_value_first: noText },
    { ...set, project_id: noText },
    { ...set, opt_type: 'constructor' },
  ])
    socket.send(JSON.stringify(odd))
  // The value 0 in the answer shows that none of the odd frames has set the variable to 1.
  const answer = new Promise(done => socket.on('message', data => done(JSON.parse(String(data)))))
  socket.send(JSON.stringify({ ...set, opt_type: 'var_syn' }))
  expect(await answer).toMatchObject({ variable_id: 'a', value: 0 })

  // No frame at all, and an address that is none.
  const { port } = new URL(service.origin)
  for (const [path, after] of [
    ['/websocket', Buffer.from([0xff, 0xff, 0xff])],
    ['//', Buffer.of()],
  ] as const) {
    // The handshake is written by hand because a WebSocket client would not send broken bytes.
    const raw = connect(Number(port), '127.0.0.1')
    raw.write(
      `GET ${path} HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
    )
    // Waits for the reply to the handshake, so that the bytes are read as a frame and not as part
    // of the request.
    if (after.length) raw.once('data', () => raw.write(after))
    // `resume` reads and drops what arrives; with unread data the socket would not get to `close`.
    await new Promise(done => raw.once('close', done).resume())
  }
  expect((await fetch(service.origin)).status).toBe(404)
})

test('what a student has sent wrongly is kept for nobody', async () => {
  const { messaging } = service.control.areas
  // `u-1` is the receiver named in the odd messages above.
  expect(messaging.arrived('u-1')).toEqual([])
  // A new empty object would show `members` if a frame had written it onto the prototype that
  // objects share.
  expect({}).not.toHaveProperty('members')
})
