/*
 * Sends real requests from `createIdeHttp` to a local server that records the address and three
 * headers of each, while the page's user and tracker are mocks. The client is made only once the
 * server listens, because its base address contains the port. Records and mock calls are emptied
 * after each test.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { createIdeHttp, type IdeHttp } from './ide-http'

/**
 * Hoisted because `vi.mock` runs before the imports. The tests change the token in place, and the
 * client reads it anew for each request.
 */
const page = vi.hoisted(() => ({ userInfo: { token: '' }, tracker: { logger: vi.fn(), warn: vi.fn() } }))
vi.mock('../page', () => ({ idePage: page, hostPage: {} }))

const seen: { url?: string; token?: unknown; ver?: unknown; appid?: unknown }[] = []
const server = createServer(({ url, headers: { token, ver, appid } }, reply) => {
  seen.push({ url, token, ver, appid })
  // The request picks its own status: `status=500` in the query gives 500, no such field gives
  // 200.
  const status = Number(/status=(\d+)/.exec(url!)?.[1] ?? 200)
  reply.writeHead(status, status === 203 ? 'Sign in again' : undefined, {
    'content-type': 'application/json',
  })
  reply.end('{"a":1}')
})
let origin = ''
let http: IdeHttp

beforeAll(async () => {
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  http = createIdeHttp({ requestBase: `${origin}/student`, integralsUrl: `${origin}/stars` }, '3.37')
})
afterEach(() => {
  seen.splice(0)
  vi.clearAllMocks()
})
afterAll(() => void server.close())

test('the token of the moment goes to the student API and the stars, and to nobody else', async () => {
  page.userInfo.token = 'T1'
  expect(await http.get('/users:profile', { types: ['a', 'b'], none: undefined })).toEqual({ a: 1 })
  page.userInfo.token = 'T2'
  await http.post(`${origin}/stars`, {})
  // Starts with the base address `/student` too, but the client compares up to a slash,
  // `/student/`, so this one gets no token.
  await http.get(`${origin}/students/index.json`)
  await http.get(`${origin}/assets/list.json`, { timestamp: 5 })
  const nothing = { token: undefined, ver: undefined, appid: undefined }
  expect(seen).toEqual([
    { url: '/student/users:profile?types=a&types=b', token: 'T1', ver: '3.37', appid: '1' },
    { url: '/stars', token: 'T2', ver: '3.37', appid: '1' },
    { url: '/students/index.json', ...nothing },
    { url: '/assets/list.json?timestamp=5', ...nothing },
  ])
})

test('failures carry the reply, and no log shows a query', async () => {
  await http.get('projects?token=secret')
  expect(page.tracker.logger.mock.lastCall![0]).toMatchObject({
    event_id: 'response_success',
    message: 'projects',
  })
  await expect(http.get('projects?token=secret&status=500')).rejects.toMatchObject({
    status: 500,
    data: { a: 1 },
  })
  // 203 counts as success for axios, so the client itself throws, and what it throws is the bare
  // status text.
  await expect(http.get('projects?token=secret&status=203')).rejects.toBe('Sign in again')
  const messages = page.tracker.warn.mock.calls.map(([{ message }]) => message)
  expect(messages).toEqual([expect.stringMatching(/^projects;.*500/), 'Sign in again; url:  projects'])
})
