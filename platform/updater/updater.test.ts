import { createHash } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir, uptime } from 'node:os'
import { join } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ConnectionLost, download } from './download'
import { current, install, installationOf, programFolder, removeOldVersions } from './installed-versions'

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tavomi-updater-'))
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

const content = Buffer.alloc(300_000, 'tavomi')
const sum = (encoding: 'hex' | 'base64') => createHash('sha512').update(content).digest(encoding)

async function serve(answer: (reply: ServerResponse) => void, use: (address: string) => Promise<void>) {
  const server = createServer((_request, reply) => answer(reply))
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  try {
    await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}/package.zip`)
  } finally {
    server.closeAllConnections()
    server.close()
  }
}

const whole = (reply: ServerResponse) => reply.setHeader('content-length', content.length).end(content)

const sendOn = (reply: ServerResponse) => reply.writeHead(302, { location: 'other/package.zip' }).end()
const sentOn = (reply: ServerResponse) => reply.req.url!.startsWith('/other/')

test.for<[string, string, (reply: ServerResponse) => void, boolean | 'lost']>([
  ['a sum in hexadecimal', sum('hex').toUpperCase(), whole, true],
  ['a sum in base64', sum('base64'), whole, true],
  ['a wrong sum', createHash('sha512').digest('hex'), whole, false],
  ['no sum', '', whole, false],
  ['a missing file', sum('hex'), reply => reply.writeHead(404).end(), false],
  ['a source that sends on', sum('hex'), reply => (sentOn(reply) ? whole : sendOn)(reply), true],
  ['a source that sends on without end', sum('hex'), reply => sendOn(reply), false],
  [
    'a connection that breaks off',
    sum('hex'),
    reply => {
      reply.setHeader('content-length', content.length)
      reply.write(content.subarray(0, 1000), () => reply.destroy())
    },
    'lost',
  ],
  ['a server that falls silent', sum('hex'), reply => reply.write('x'), 'lost'],
])('a download with %s', async ([, sha512, answer, good]) => {
  const file = join(folder, 'package.zip')
  let last = 0
  await serve(answer, async address => {
    const signal = new AbortController().signal
    const onProgress = ({ percent }: { percent: number }) => (last = percent)
    // Patient where an answer comes: the machine may be busy.
    const silence = good === 'lost' ? 300 : 30_000
    const result = download(address, file, { sha512, signal, onProgress, silence })
    const failure = await result.then(
      () => undefined,
      error => error,
    )
    expect([failure === undefined, failure instanceof ConnectionLost]).toEqual([
      good === true,
      good === 'lost',
    ])
  })
  expect(existsSync(file)).toBe(good === true)
  if (good === true) expect(last).toBe(100)
})

function pack(text: string, more: Record<string, Uint8Array> = {}, os: string = process.platform): string {
  const file = join(folder, 'package.zip')
  const facts = strToU8(JSON.stringify({ os: [os] }))
  writeFileSync(file, zipSync({ 'dist/main/main.js': strToU8(text), 'package.json': facts, ...more }))
  return file
}

test('every installation leaves a whole version to start', async () => {
  writeFileSync(join(folder, 'current.json'), '{}')
  const installation = { folder }
  await install(installation, pack('first'), '1.0.0')
  const main = () => readFileSync(join(programFolder(installation), 'dist/main/main.js'), 'utf8')
  expect(installationOf(programFolder(installation))).toEqual(installation)

  const damaged = pack('second')
  writeFileSync(damaged, readFileSync(damaged).subarray(0, 90))
  await expect(install(installation, damaged, '2.0.0')).rejects.toThrow()
  for (const bad of [
    () => pack('second', { '../../outside.js': strToU8('x') }),
    () => pack('second', {}, 'aix'),
  ])
    await expect(install(installation, bad(), '2.0.0')).rejects.toThrow()
  expect([main(), current(installation).version]).toEqual(['first', '1.0.0'])
  expect(existsSync(join(folder, 'outside.js'))).toBe(false)

  await install(installation, pack('second'), '1.0.0')
  expect(main()).toBe('second')
  // A family keeps things there, too.
  mkdirSync(join(folder, 'versions/我的照片'))
  const others = () => readdirSync(join(folder, 'versions')).filter(name => name !== '我的照片')
  // Another account still runs the first version.
  const [old] = others()
  const used = join(folder, 'versions', old!, 'running')
  mkdirSync(used)
  writeFileSync(join(used, String(process.ppid)), '')
  await removeOldVersions(installation, programFolder(installation))
  expect(others()).toHaveLength(2)
  // It was cut off with the computer. Another program has its number now.
  const lastWeek = Date.now() / 1000 - uptime() - 7 * 86_400
  utimesSync(join(used, String(process.ppid)), lastWeek, lastWeek)
  await removeOldVersions(installation, programFolder(installation))
  expect(others()).toEqual([current(installation).folder])

  rmSync(join(programFolder(installation), 'running'), { recursive: true })
  // A newer one came from elsewhere, as a whole application on macOS.
  await removeOldVersions(installation, '/Applications/School.app/versions/3.0.0')
  expect(readdirSync(join(folder, 'versions'))).toEqual(['我的照片'])
})
