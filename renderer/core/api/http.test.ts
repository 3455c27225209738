/*
 * Checks how the session's token travels with requests and what a refused token leads to, with
 * adapters that answer in place of the network. Most cases install useSession on a fresh client,
 * so no token or count carries over; the last test drives the shared $http to see which address it
 * picks for a page's origin.
 */
import { expect, test, vi } from 'vitest'
import { bodyOf, createHttp } from '#common/http'
import { $http, useSession } from './http'

interface Reply {
  status: number
  data: unknown
}

/** A client whose service gives one reply to everything. */
function client(token: string, { status, data }: Reply) {
  // Requests as they reach the adapter, after the interceptors have added the token and the body
  // has been turned into JSON text.
  const sent: { token: unknown; data: unknown; params: unknown }[] = []
  let expired = 0
  const http = createHttp(() => 'http://127.0.0.1:8610/v1')
  http.defaults.adapter = async config => {
    sent.push({ token: config.headers.get('token'), data: config.data, params: config.params })
    const response = { status, data, statusText: '', headers: {}, config }
    if (status < 400) return response
    // A replaced adapter has to do the refusing by status itself. The response hangs on the error
    // because useSession looks there for the 401.
    throw Object.assign(new Error('refused'), { response })
  }
  useSession(http, { token: () => token, expired: () => expired++ })
  return { http, sent, expired: () => expired }
}

// After the title come the token, the reply, the status expected in the failure and how often the
// session ends.
test.for<[string, string, Reply, unknown, number]>([
  ['a refused token ends the session', 'T', { status: 401, data: { error: 'x' } }, 401, 1],
  ['without a token nothing ends', '', { status: 401, data: { error: 'x' } }, 401, 0],
  ['a code fails with its response', 'T', { status: 200, data: { code: 1, error: 'x' } }, 200, 0],
])('%s', async ([, token, reply, status, ended]) => {
  const { http, expired } = client(token, reply)
  // The failure becomes the value to inspect. It is the response itself, as status and data are
  // read straight from it.
  const failure = await bodyOf(http.get('/x')).catch(error => error)
  expect([failure.status, failure.data.error, expired()]).toEqual([status, 'x', ended])
})

test('the token stands in the body, in a query record and in the header, and elsewhere nowhere', async () => {
  const { http, sent } = client('T', { status: 200, data: {} })
  await http.post('/x', { a: 1 })
  // The empty record matters: the token joins a query only where params were given, as the request
  // after this one shows.
  await http.get('/x', { params: {} })
  await http.get('/x')
  await http.post('https://elsewhere.example/x', { a: 1 }, { params: {} })
  expect(sent).toEqual([
    { token: 'T', data: '{"a":1,"token":"T"}', params: undefined },
    { token: 'T', data: undefined, params: { token: 'T' } },
    { token: 'T', data: undefined, params: undefined },
    { token: undefined, data: '{"a":1}', params: {} },
  ])
})

test.for([
  ['http://school.example', 'http://127.0.0.1:8610/v1/x'],
  ['https://sandbox.school.example', 'http://127.0.0.1:8610/api/v1/x'],
])('a page of %s on the web asks %s', async ([origin, address]) => {
  // The stub comes after $http was created, and yet each origin gets its own address, so the base
  // is worked out per request.
  vi.stubGlobal('location', { origin })
  const adapter = vi.fn(async config => ({ status: 200, statusText: '', headers: {}, data: {}, config }))
  await $http.get('/x', { adapter })
  expect(adapter.mock.calls[0]![0].url).toBe(address)
  vi.unstubAllGlobals()
})
