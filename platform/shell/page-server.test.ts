import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, request } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join, win32 } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { askedAgainHeader } from '#common/relay'
import { type PageServer, placeOf, startPageServer } from './page-server'

const folder = mkdtempSync(join(tmpdir(), 'pages-'))
let server: PageServer
const hosts: string[] = []

beforeAll(async () => {
  writeFileSync(join(folder, 'video.mp4'), '0123456789')
  server = await startPageServer(folder, () => hosts.map(host => `http://${host}`), {
    folders: { '/media/': folder },
  })
  hosts.push(`127.0.0.1:${server.port}`)
})
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
})

test.for([
  [undefined, 200, '0123456789', null],
  ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
  ['bytes=7-', 206, '789', 'bytes 7-9/10'],
  ['bytes=-3', 206, '789', 'bytes 7-9/10'],
  ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
  ['bytes=10-', 416, '', 'bytes */10'],
  ['bytes=0-1,4-5', 200, '0123456789', null],
] as const)('a media player asking for %s', async ([range, status, body, contentRange]) => {
  const reply = await fetch(`http://127.0.0.1:${server.port}/media/video.mp4`, {
    headers: range === undefined ? {} : { range },
  })
  expect([reply.status, await reply.text(), reply.headers.get('content-range')]).toEqual([
    status,
    body,
    contentRange,
  ])
})

test.for([
  ['renderer/scripts/start-M9Av_S4P.js', /immutable/],
  ['renderer/scripts/start.js', /^no-cache$/],
  ['renderer/index.html', /^no-store$/],
  // Lessons' files keep their names when they change.
  ['media/renderer/scripts/start-M9Av_S4P.js', /^no-cache$/],
] as const)('how long the browser keeps %s', async ([path, kept]) => {
  mkdirSync(join(folder, 'renderer/scripts'), { recursive: true })
  writeFileSync(join(folder, path.replace('media/', '')), 'text')
  const { headers } = await fetch(`http://127.0.0.1:${server.port}/${path}`)
  expect(headers.get('cache-control')).toMatch(kept)
})

test.for(['http/other.example/', 'http/%zz/', 'http/[/'])('the relay refuses %s', async target => {
  const address = `127.0.0.1:${server.port}/relay/${target}`
  expect((await fetch(`http://${address}`)).status).toBe(403)
  const socket = new WebSocket(`ws://${address}`)
  const status = new Promise(done => socket.on('unexpected-response', (_, reply) => done(reply.statusCode)))
  expect(await status).toBe(403)
})

test('an answer that leads on leads by the relay, and to a host that has none by itself', async () => {
  const school = createServer(({ url }, reply) => {
    const next = { '/near': '/there?a=1', '/far': 'https://elsewhere.example/x' }[url!]
    reply.writeHead(next ? 302 : 200, next ? { location: next } : {}).end(url)
  })
  await once(school.listen(0, '127.0.0.1'), 'listening')
  const host = `127.0.0.1:${(school.address() as AddressInfo).port}`
  hosts.push(host)
  const relay = `http://127.0.0.1:${server.port}/relay/http/${host}`
  expect(await (await fetch(`${relay}/near`)).text()).toBe('/there?a=1')
  const { headers } = await fetch(`${relay}/far`, { redirect: 'manual' })
  expect(headers.get('location')).toBe('https://elsewhere.example/x')
  school.close()
})

test('what is asked once more goes by a new connection', async () => {
  const school = createServer(({ socket }, reply) => reply.end(String(socket.remotePort)))
  await once(school.listen(0, '127.0.0.1'), 'listening')
  const host = `127.0.0.1:${(school.address() as AddressInfo).port}`
  hosts.push(host)
  const ask = async (headers = {}) =>
    (await fetch(`http://127.0.0.1:${server.port}/relay/http/${host}/`, { headers })).text()
  const first = await ask()
  expect(await ask()).toBe(first)
  expect(await ask({ [askedAgainHeader]: '1' })).not.toBe(first)
  school.close()
})

test.for(['/../../../../etc/hostname', '/media/%2e%2e/%2e%2e/%2e%2e/etc/hostname'])(
  'nothing outside its folders is served: %s',
  async path => {
    const answer = await new Promise<string>(done => {
      let text = ''
      const socket = connect(server.port, '127.0.0.1', () =>
        socket.write(`GET ${path} HTTP/1.1\r\nhost: 127.0.0.1\r\nconnection: close\r\n\r\n`),
      )
      socket.on('data', data => (text += data)).on('close', () => done(text))
    })
    expect(answer).toMatch(/^HTTP\/1.1 404/)
  },
)

test.each([
  ['/renderer/index.html', 'C:\\app\\dist\\renderer\\index.html'],
  ['/', 'C:\\app\\dist'],
  ['/courseware/7/a.png', 'C:\\data\\7\\a.png'],
  ['/\\..\\..\\..\\secret.txt', undefined],
  ['/courseware/..\\..\\secret.txt', 'C:\\app\\dist\\secret.txt'],
])('on Windows the path %j is the file %j', (path, file) => {
  const places: [string, string][] = [
    ['/courseware/', 'C:\\data'],
    ['/', 'C:\\app\\dist'],
  ]
  expect(placeOf(path, places, win32)?.file).toBe(file)
})

test('pages from elsewhere get neither files nor the relay', async () => {
  const ask = (path: string, headers: Record<string, string>) =>
    new Promise(done =>
      request({ port: server.port, path, headers }, reply => done(reply.resume().statusCode)).end(),
    )
  expect(await ask('/media/video.mp4', { host: 'school.example' })).toBe(421)
  const path = `/relay/http/127.0.0.1:${server.port}/media/video.mp4`
  const host = '127.0.0.1'
  expect(await ask(path, { host, origin: 'http://localhost:9000' })).toBe(403)
  expect(await ask(path, { host, origin: 'http://127.0.0.1' })).toBe(200)
})
