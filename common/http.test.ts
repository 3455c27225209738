/*
 * Runs the HTTP client against a real local server whose answer depends on the path: a marked 502,
 * a web page, silence or an empty object. The server records address and body of what arrives, and
 * the tests read these records to tell what left the client. Both lists are shared, so they are
 * emptied between tests.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type AxiosAdapter, AxiosHeaders } from 'axios'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { askAgain } from './ask-again'
import { localDeployment } from './deployment'
import { addToken, createHttp } from './http'
import { askedAgainHeader, unreachableHeader } from './relay'

const seen: { url?: string; body: string }[] = []
/** What has no answer yet. */
const silent: ServerResponse[] = []
const server = createServer((request, reply) => {
  let body = ''
  request.on('data', data => (body += data))
  request.on('end', () => {
    seen.push({ url: request.url, body })
    if (request.url?.includes('away')) reply.writeHead(502, { [unreachableHeader]: '1' }).end()
    else if (request.url?.includes('wall'))
      reply.setHeader('content-type', 'text/html; charset=utf-8').end('<p>')
    else if (request.url?.includes('silent')) silent.push(reply)
    else reply.end('{}')
  })
})
let origin = ''

beforeAll(async () => {
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // The port is known only once the server listens, so the deployment is set here and the clients
  // get their base as a function.
  Object.assign(globalThis, { tavomiDeployment: { ...localDeployment, apiOrigin: origin } })
})
afterEach(() => seen.splice(0))
afterAll(() => {
  Reflect.deleteProperty(globalThis, 'tavomiDeployment')
  server.close()
})

test('the token goes to the school alone', async () => {
  const http = createHttp(() => `${origin}/v1/`)
  http.interceptors.request.use(request => {
    addToken(request, 'T&1')
    return request
  })
  await http.post('/login', { a: 1 })
  await http.get(`${origin}/x`, { params: {} })
  // Same port but another host name makes this a foreign origin. It need not resolve to the IPv4
  // listener, hence the ignored failure.
  await http.get(`${origin.replace('127.0.0.1', 'localhost')}/other`, { params: {} }).catch(() => {})
  expect(seen[0]).toEqual({ url: '/v1/login', body: '{"a":1,"token":"T&1"}' })
  expect(seen[1]!.url).toBe('/x?token=T%261')
  expect(JSON.stringify(seen.slice(2))).not.toContain('T%261')
})

// Axios defers the adapter behind a promise as soon as one request rule is not synchronous. The
// expectation follows without an await, so it fails if `createHttp` stops forcing that option on
// added rules.
test('a request leaves before the page goes on, whatever rules a client adds', () => {
  const http = createHttp(() => origin)
  http.interceptors.request.use(request => request)
  const adapter = vi.fn(() => new Promise<never>(() => {}))
  void http.get('/', { adapter })
  expect(adapter).toHaveBeenCalled()
})

test.each([
  ['slow', 0],
  ['second', 1],
])(
  'what can be asked twice is, after ten seconds without a word, and a %s answer counts',
  async (_name, which) => {
    // Only these two are faked, so the sockets go on working in real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const http = createHttp(() => origin)
    const answers = [http.get('/silent'), http.post('/silent', {}, { repeatable: true })]
    const once = http.post('/silent/once').catch(() => {})
    await vi.waitFor(() => expect(silent).toHaveLength(3))
    await vi.advanceTimersByTimeAsync(10_000)
    await vi.waitFor(() => expect(silent).toHaveLength(5))
    // Entries 0 to 2 are the first attempts, 3 and 4 the repeats of the get and the repeatable
    // post. In the second case the plain post stays unanswered and has to fail before `once`
    // settles.
    for (const reply of which ? silent.slice(3) : silent.slice(0, 3)) reply.end('"here"')
    for (const { data } of await Promise.all(answers)) expect(data).toBe('here')
    await vi.advanceTimersByTimeAsync(60_000)
    await once
    expect(seen.filter(({ url }) => url === '/silent/once')).toHaveLength(1)
    vi.useRealTimers()
    silent.length = 0
  },
)

test.each([
  ['/relay/http/school.example/x', { 'cache-control': 'no-cache', [askedAgainHeader]: '1' }],
  ['https://school.example/x', {}],
])('what the second request for %s carries', async (url, expected) => {
  vi.useFakeTimers()
  const send = vi.fn<AxiosAdapter>(() => new Promise(() => {}))
  void askAgain(send)({ method: 'get', url, headers: new AxiosHeaders() })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(send.mock.calls.map(([{ headers }]) => headers.toJSON())).toEqual([{}, expected])
  vi.useRealTimers()
})

// The first path fails by its marked status, the second arrives as a success and is refused for
// its content type. They take different response handlers to the same failure.
test.each(['/away', '/wall'])(
  '%s: no answer of the service is a network failure without a status',
  async path => {
    const failure = await createHttp(() => origin)
      .get(path)
      .catch(error => error)
    expect(failure.message).toContain('Network')
    expect(failure.response).toBeUndefined()
  },
)
