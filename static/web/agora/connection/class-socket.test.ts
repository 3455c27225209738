/*
 * Runs ClassSocket against a class service started for the test and checks that a page joins its
 * class again after the server has closed the connection. The stubbed deployment leads the socket
 * to that service, and the token comes from the service's own sessions, so both must be in place
 * before the socket opens.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { classSocketPath } from '#common/school/class-socket'
import { AgoraSocketEvents } from '#common/school/second-class'
import { type Service, startService } from '#service/core/service'
import { secondClass } from '#service/second-class/area'
import { bookings } from '#test/harness/bookings'
import { ClassSocket } from './class-socket'
import type { Connection } from './connection'
import { noLesson, studentRecord, teacherRecord } from './lesson'

/**
 * Hoisted along with the mock below, whose factory would otherwise run before this constant
 * exists.
 */
const login = vi.hoisted(() => ({ token: '' }))
vi.mock('../../shell/stores/root', () => ({ useRootStore: () => login }))

const folder = mkdtempSync(join(tmpdir(), 'tavomi-class-'))
let service: Service
let socket: ClassSocket

beforeEach(async () => {
  service = await startService({ folder, areas: [secondClass, bookings(7)] })
  vi.stubGlobal('location', new URL(service.origin))
  vi.stubGlobal('tavomiDeployment', deploymentAt(service.origin))
  login.token = service.control.sessions.start(7)
})
afterEach(async () => {
  socket.end()
  await service.close()
  vi.unstubAllGlobals()
  rmSync(folder, { recursive: true, force: true })
})

test('a page that the class server sends away comes back into its class', async () => {
  const { control } = service
  const me = studentRecord({ id: 7 })
  const lesson = { ...noLesson, classId: 20 }
  // A plain object is enough: joining and sending read only these fields.
  socket = new ClassSocket({
    inClass: true,
    lesson,
    me,
    students: [me],
    teacher: teacherRecord(),
  } as Connection)
  const joins = () => control.areas.secondClass.received(AgoraSocketEvents.STU_JOIN).length
  socket.open()
  await expect.poll(joins).toBe(1)
  control.sendAway(classSocketPath)
  // The socket waits 5000 ms before it connects again, so the poll needs a longer limit than that.
  await expect.poll(joins, { timeout: 10_000 }).toBe(2)
  expect(socket.isConnected).toBe(true)
}, 20_000)
