// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setServerTime } from '#common/clock'
import { $Ajax } from '../../shell/server-api'
import { useRootStore } from '../../shell/stores/root'
import { openClassPage } from '../class-owners'
import type { Connection } from '../connection/connection'
import { fetchBookedLesson, fetchConfig } from './fetch-class'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let connection: Connection

function lesson(startsIn: number, fields = {}) {
  return {
    id: 5,
    book_time: new Date(Date.now() + startsIn).toISOString(),
    course: { id: 1, title: '小猫捉迷藏', type: 12 },
    ...fields,
  } as never
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-04T18:00:00.000Z') })
  setServerTime(Date.now())
  setActivePinia(createPinia())
  connection = openClassPage('scratch').connection
})
afterEach(() => {
  vi.clearAllMocks()
  vi.useRealTimers()
  location.hash = ''
})

test('the signed-in student stands first in the list', () => {
  useRootStore().setUser({ id: 3 })
  for (const [ids, listed] of [
    [
      [1, 2, 3],
      [3, 1, 2],
    ],
    [
      [1, 2],
      [1, 2],
    ],
    [[], []],
  ]) {
    connection.take({ study_schedule: { id: 5 }, users: ids!.map(id => ({ id })) })
    expect(connection.students.map(({ id }) => id)).toEqual(listed)
  }
})

test.each<[string, string, number | undefined, unknown, boolean]>([
  ['no lesson', '', undefined, false, false],
  ['a lesson 3 minutes away', '#/', 180_000, undefined, true],
  ['a lesson 1 minute away', '#/', 60_000, 12, true],
  ['a homework, the lesson 1 minute away', '#/?homeworkId=5', 60_000, 12, true],
])('the course check with %s', async (_name, hash, startsIn, answer, loaded) => {
  location.hash = hash
  const study_schedule = startsIn ? lesson(startsIn) : {}
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule } as never)
  expect(await fetchBookedLesson(connection, 'scratch')).toBe(answer)
  expect(connection.lesson !== null).toBe(loaded)
})

test('a student on the list of troubled computers gets the web connection', async () => {
  vi.stubGlobal('tavomiDesktop', {})
  const configuration = { default_project_url: 'http://h/p.sb3', trtc_model: 'electron' as const }
  const answer = vi.spyOn($Ajax, 'GetClientConfig')
  answer.mockImplementation(async () => ({ client_config: { ...configuration } }))
  const list = vi.spyOn($Ajax, 'GetTrtcNativeDisableList').mockResolvedValue([8])
  useRootStore().setUser({ id: 7 })
  await fetchConfig(connection)
  answer.mockResolvedValueOnce({ client_config: null as never })
  await fetchConfig(connection)
  expect(connection.config).toEqual(configuration)
  list.mockResolvedValue([9])
  // Who the student is may be the last to come.
  const profile = new Promise(process.nextTick).then(() => useRootStore().setUser({ id: 9 }))
  await fetchConfig(connection, profile)
  expect(connection.config.trtc_model).toBe('web')
  list.mockRejectedValue(new Error('silence'))
  await fetchConfig(connection)
  expect(connection.config.trtc_model).toBe('web')
  vi.unstubAllGlobals()
})
