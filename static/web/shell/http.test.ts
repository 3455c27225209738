import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { localDeployment } from '#common/deployment'
import { http, installRequestRules, sentPath } from './http'
import { $Ajax } from './server-api'

const seen: { method?: string; url?: string; headers: Record<string, unknown>; body: string }[] = []
const server = createServer((request, reply) => {
  let body = ''
  request.on('data', data => (body += data))
  request.on('end', () => {
    seen.push({ method: request.method, url: request.url, headers: request.headers, body })
    // "/status401" is answered with 401; an address without such a part gets 200.
    const status = Number(/status(\d+)/.exec(request.url!)?.[1] ?? 200)
    // A refusal comes with HTTP status 200, so only the `code` in the body tells it from success.
    const code = request.url?.includes('refused')
      ? { code: 1001, error: '没有权限' }
      : { code: 0, project: {} }
    // Cutting the connection gives the client an error without any response, the third case of the
    // log record.
    if (request.url?.includes('silent')) request.socket.destroy()
    else reply.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(code))
  })
})
let origin = ''
let token = 'T'
const loginEnded = vi.fn(() => (token = ''))
const log = vi.fn()

beforeAll(async () => {
  vi.stubGlobal('location', { host: '127.0.0.1', protocol: 'http:' })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  vi.stubGlobal('tavomiDeployment', { ...localDeployment, apiOrigin: origin, siteOrigin: origin })
  // Has to come before the rules are installed: this is the request that must go out without a
  // token.
  await $Ajax.GetServerUnix()
  installRequestRules({ token: () => token, loginEnded, log })
})
beforeEach(() => {
  // The start request, alone in the list, stays until the test that examines it. The path tests
  // before that one send nothing, so it is still `seen[0]` there.
  if (seen.length > 1) seen.splice(0)
  token = 'T'
  vi.clearAllMocks()
})
afterAll(() => server.close())

test.each([
  ['/login', '/scratch-server/student/login'],
  ['enter_class', '/scratch-server/student/enter_class'],
  ['/inclass/student/heartBeat', '/inclass/student/heartBeat'],
  ['/ossmgr/api/oss/auth', '/ossmgr/api/oss/auth'],
  ['/manager/api/manager/feedback_conf/getall', '/manager/api/manager/feedback_conf/getall'],
  ['/nest-server/courseware/getCourseware', '/nest-server/courseware/getCourseware'],
  ['https://storage.example/a/b.sb3', 'https://storage.example/a/b.sb3'],
])('%s is sent to %s', (address, path) => {
  expect(sentPath(address)).toBe(path)
})

test('the server-time request of the start carries no token; later ones carry it where they have room', async () => {
  expect(seen[0]).toMatchObject({ url: '/v1/student/student/get_unix' })
  expect(seen[0]!.headers.token).toBeUndefined()
  seen.splice(0)
  await $Ajax.UploadProjects({ id: 9, name: 'N' })
  await $Ajax.GetProject({ id: 42, params: {} })
  await $Ajax.likeWork({ id: 7 })
  // The token goes into the body of the PATCH and the query of the GET, while the like shows it in
  // neither; its header is checked below.
  expect(seen.map(({ method, url, body }) => [method, url, body])).toEqual([
    ['PATCH', '/v1/scratch-server/student/projects/9', '{"id":9,"name":"N","token":"T"}'],
    ['GET', '/v1/scratch-server/student/projects/42?token=T', ''],
    ['GET', '/v1/scratch-server/student/programs/7:like', ''],
  ])
  expect(seen[2]!.headers).toMatchObject({ token: 'T', appid: '1', ver: '1.46.2' })
})

const ended = { status: 401 }
test.each<[string, string, string, object, string | undefined, boolean]>([
  [
    'a reply with a code',
    '/refused',
    'T',
    { status: 200, data: { code: 1001, error: '没有权限' } },
    '请求成功',
    false,
  ],
  ['an error status', '/status500', 'T', { status: 500 }, '有状态码的请求失败', false],
  ['401 with a token', '/status401', 'T', ended, '有状态码的请求失败', true],
  ['401 without a token', '/status401', '', ended, '有状态码的请求失败', false],
  ['silence', '/silent', 'T', { message: expect.any(String) }, undefined, false],
  ['a failed heartbeat', '/inclass/student/heartBeat/status500', 'T', { status: 500 }, '', false],
])('%s', async (_name, path, held, failure, message, ends) => {
  token = held
  const { bodyOf } = await import('#common/http')
  await expect(bodyOf(http.get(`${path}?secret=1`))).rejects.toMatchObject(failure)
  expect(loginEnded).toHaveBeenCalledTimes(ends ? 1 : 0)
  // An empty message in the table stands for no log record at all, as with heartbeats; `undefined`
  // means that the text is left open and the event id is checked instead.
  if (message === '') expect(log).not.toHaveBeenCalled()
  else {
    expect(log).toHaveBeenCalledTimes(1)
    const [record] = log.mock.calls[0]!
    if (message) expect(record.message).toBe(message)
    else expect(record.event_id).toBe('request_exception')
    // Each address was sent with "?secret=1", so this proves that the query stays out of the log.
    expect(JSON.stringify(record)).not.toContain('secret')
  }
})

test('a late refusal of an earlier login does not end the new one', async () => {
  // The token changes once the request has arrived but before it is answered. The 401 then belongs
  // to "T" while the current token is "new", and the rules compare the two.
  server.once('request', () => (token = 'new'))
  await expect(http.get('/status401')).rejects.toMatchObject({ response: ended })
  expect(loginEnded).not.toHaveBeenCalled()
})
