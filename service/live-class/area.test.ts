/*
 * Runs the class server inside a started service and talks to it over websockets as students'
 * pages do, while the teacher's part is played through the liveClass control. A page has to join
 * room 50 before anything else it sends is taken, and the teacher's calls for a student also need
 * that student in class. Each test gets its own service and pages.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { io, type Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { classSocketPath, type RoomStatusData, SocketEvent } from '#common/school/class-socket'
import { bookings } from '#test/harness/bookings'
import { type Service, startService } from '../core/service'
import { liveClass } from './area'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-class-'))
let service: Service
let pages: Socket[] = []

beforeEach(async () => {
  service = await startService({ folder, areas: [liveClass, bookings(8)] })
})
afterEach(async () => {
  for (const page of pages) page.close()
  pages = []
  await service.close()
  // Rooms are kept in the store, so the folder goes too, and the next test does not inherit room
  // 50 with its versions and drawing.
  rmSync(folder, { recursive: true, force: true })
})

function open(): Socket {
  const page = io(service.origin, { path: classSocketPath, transports: ['websocket'], forceNew: true })
  pages.push(page)
  return page
}

async function enter(student: number, page = open()): Promise<RoomStatusData> {
  const token = service.control.sessions.start(student)
  const answer = await page.emitWithAck('join', { token, userId: `u-${student}`, roomId: 50 })
  return answer.data.roomStatus
}

test('lets nobody in as somebody else, and survives what makes no sense', async () => {
  const page = open()
  const token = service.control.sessions.start(7)
  // The last option is a valid login under its own name, so only the missing seat in the room can
  // refuse it.
  for (const option of [
    undefined,
    { token: 'x', userId: 'u-7', roomId: 50 },
    { token, userId: 'u-8', roomId: 50 },
    { token: service.control.sessions.start(9), userId: 'u-9', roomId: 50 },
  ])
    expect((await page.emitWithAck('join', option)).code).toBeGreaterThan(0)
  expect((await page.emitWithAck('RSC', [])).code).toBeGreaterThan(0)
  await enter(7, page)
  // The page has joined by now, so this text gets as far as the list handling, where a string has
  // no map; the page must still get an answer.
  expect((await page.emitWithAck('RSC', 'nonsense')).code).toBeGreaterThan(0)
})

test('an assistant draws, and does nothing else to the slides', async () => {
  const { liveClass } = service.control.areas
  const [first, second] = [open(), open()]
  await enter(7, first)
  await enter(8, second)
  const told: object[] = []
  liveClass.joinBoard(7, command => told.push(JSON.parse(command))).change({ isOpen: true, assistants: [7] })
  const send = async (command: object) =>
    (await first.emitWithAck('CC', { data: JSON.stringify({ status: '3', ...command }) })).code
  // The command of type '4' has proper numbers and fails for its type. The last three fail for a
  // field: a number as text, null as a point, an object as x.
  for (const odd of [
    { type: '11', url: 'http://elsewhere/' },
    { type: '4', x: 1, y: 1 },
    { type: '6', text: 7 },
    { type: '1', linePath: [null] },
    { type: '2', x: {} },
  ])
    expect(await send(odd)).toBeGreaterThan(0)
  expect(told).toEqual([])
  // Others' figures stay, whoever the command names.
  expect(await send({ type: '9', index: 0, owner: 't-3' })).toBe(0)
  expect(await send({ type: '6', x: 1, y: 1, text: '好' })).toBe(0)
  // The first command named 't-3' as owner, but the server puts the sender's own id there.
  expect(told).toMatchObject([{ owner: 'u-7' }, { text: '好', userId: 'u-7' }])
})

test('a stroke that has begun may end when the pen is gone and the slides are closed, and nothing else may', async () => {
  const { liveClass } = service.control.areas
  const page = open()
  await enter(7, page)
  const told: string[] = []
  const board = liveClass.joinBoard(7, command => told.push(JSON.parse(command).status))
  const sends = async (status: string, type = '2') =>
    (await page.emitWithAck('CC', { data: JSON.stringify({ status, type, x: 1, y: 1 }) })).code === 0
  for (const taken of [{ assistants: [] }, { isOpen: false }]) {
    board.change({ isOpen: true, assistants: [7] })
    // The first stroke gets both its ends, '3' and '4'. The second only begins and goes on, so
    // both ends are still owed when the board is taken away.
    for (const status of ['1', '3', '4', '1', '2']) await sends(status)
    told.length = 0
    board.change(taken)
    // An end passes once, because it is deleted from the stroke's set as it is used. The '3' of
    // type '6' does not match the begun type '2', and it is refused without using up the real '3'.
    const attempts = [['1'], ['2'], ['3', '6'], ['3'], ['3'], ['4'], ['4']] as const
    const passed: boolean[] = []
    for (const [status, type] of attempts) passed.push(await sends(status, type))
    expect(passed).toEqual([false, false, false, true, false, true, false])
    expect(told).toEqual(['3', '4'])
  }
  // One that has ended in time leaves nothing open.
  board.change({ isOpen: true })
  // The assistants are still [7] from the last round, so opening the board is enough to draw.
  for (const status of ['1', '3', '4']) await sends(status)
  board.change({ isOpen: false })
  expect([await sends('3'), await sends('4')]).toEqual([false, false])
})

test('every change makes the record newer for all whom it reaches', async () => {
  const { liveClass } = service.control.areas
  const [first, second] = [open(), open()]
  const before = await enter(7, first)
  await enter(8, second)
  // Listening starts before the change is sent, or the event could pass unheard. The sender gets
  // the new record as its answer instead.
  const heard = new Promise<RoomStatusData>(done => second.once('RSC', done))
  const item = { type: 'RRC', operation: 'addGroupRaise', data: [7], userId: 'u-7' }
  const { data } = await first.emitWithAck('RSC', [item])
  expect(data.version).toBeGreaterThan(before.studentStatus!.version)
  expect((await heard).rRaiseList).toMatchObject([{ userId: 7 }])

  liveClass.setStatus(7, { lock: true })
  const { studentStatus } = await first.emitWithAck('CRV', { studentStatusVersion: data.version })
  // One status change adds exactly 1 to the version.
  expect(studentStatus).toMatchObject({ lock: true, version: data.version + 1 })

  first.on('VI', (_asked, answer) => answer({ currTime: 3 }))
  expect(await liveClass.ask(7, SocketEvent.VIDEO_INFO)).toEqual({ currTime: 3 })
  first.emit('video', { currTime: 4, version: 5 })
  // The emit above waits for no answer, so this polls until the message has arrived.
  await expect.poll(() => liveClass.last(SocketEvent.VIDEO, 7)).toMatchObject({ currTime: 4 })
})
