/*
 * Starts a service with the lessons area and checks it over HTTP and through its control. Each
 * test gets a new folder, service and token, kept in the module's variables. Only Date is faked,
 * so real timers and requests still run while a test moves the clock.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { firstStudent } from '../core/first-student'
import { type Service, startService } from '../core/service'
import { lessons } from './area'
import { day, hour, minute } from './records'
import { walkInKinds } from './walk-in'

let service: Service
let folder = ''
let token = ''

beforeEach(async () => {
  // Lessons of the next hours are today's.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(12, 0, 0, 0) })
  folder = mkdtempSync(join(tmpdir(), 'tavomi-lessons-'))
  service = await startService({ folder, areas: [lessons] })
  token = service.control.sessions.start(firstStudent)
})
afterEach(async () => {
  vi.useRealTimers()
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * Sends the first student's token unless another key is given. The JSON content type goes along
 * only with a body.
 */
async function call(method: string, path: string, body?: object, key = token) {
  const reply = await fetch(`${service.origin}/v1${path}`, {
    method,
    headers: { token: key, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  })
  return { status: reply.status, body: await reply.json() }
}

test('leave, its return and entering follow the lesson and the clock', async () => {
  const [today] = service.control.areas.lessons.set(firstStudent, [
    { startsIn: 0.5 * hour },
    { startsIn: 7 * day },
  ])
  // The clock stands at noon, so this lesson starts at 12:30.
  const id = { study_schedule_id: today!.id }
  expect((await call('PATCH', '/scratch-server/student/ask_leave', id)).status).toBe(200)
  expect(today!.status).toBe(6)
  await call('PATCH', '/scratch-server/student/cancel_leave', id)
  expect(today!.status).toBe(10)
  // An hour's offset makes it 13:00, half an hour after the start, so leave is refused by the
  // clock.
  service.control.setClockOffset(hour)
  expect((await call('PATCH', '/scratch-server/student/ask_leave', id)).body.error).toContain('不能够再请假')
  await call('POST', '/scratch-server/student/enter_class', id)
  const { study_schedule, room_id } = (await call('GET', '/scratch-server/student/study_schedules:current'))
    .body
  expect(study_schedule).toMatchObject({ id: today!.id, attend_time: expect.stringContaining('+08:00') })
  expect(room_id).toBeGreaterThan(0)
})

test('a student sees no lesson of another and nothing without a token', async () => {
  const other = service.control.sessions.start(7)
  const [lesson] = service.control.areas.lessons.set(firstStudent, [{ startsIn: hour }])
  const path = '/scratch-server/student/enter_class'
  // Lessons are looked up among the student's own, so another's lesson looks like one that does
  // not exist.
  expect((await call('POST', path, { study_schedule_id: lesson!.id }, other)).status).toBe(404)
  expect(
    (await call('GET', '/student/student/v2/study_schedules/purchased', undefined, other)).body.data,
  ).toEqual([])
  expect((await call('GET', '/student/student/v2/study_schedules/purchased', undefined, 'x')).status).toBe(
    401,
  )
})

test('a walk-in lesson waits ten minutes for its student, and is always today’s', () => {
  const { lessons } = service.control.areas
  const [planned] = lessons.set(firstStudent, [{ startsIn: hour }])
  const current = () => lessons.timetable(firstStudent).current
  lessons.walkIn(firstStudent, walkInKinds.blocks!)
  const booked = lessons.walkIn(firstStudent, walkInKinds.python!)
  expect(current()).toBe(booked)
  // The second walk-in lesson has taken the place of the first, while the planned one stays.
  expect(lessons.of(firstStudent)).toEqual([planned, booked])
  service.control.setClockOffset(14 * minute)
  expect(current()).toBe(planned)

  service.control.setClockOffset(0)
  // Ninety seconds before midnight, so the lesson and the clock may cross into the next day. It
  // has to stay current all the same.
  vi.setSystemTime(new Date().setHours(23, 58, 30))
  const late = lessons.walkIn(firstStudent, walkInKinds.blocks!)
  expect(current()).toBe(late)
  vi.setSystemTime(late.start + minute)
  expect(current()).toBe(late)
})
