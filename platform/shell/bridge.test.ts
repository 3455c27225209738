import { mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { Bridge, type WindowMessage } from './bridge'
import { startPageServer } from './page-server'
import { SettingsStore } from './settings-store'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-bridge-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('a message that fails does not cut off its page', async () => {
  const failed = vi.fn()
  const bridge = new Bridge({
    stores: {},
    capabilities: {},
    trusted: () => [],
    engine: () => Promise.reject(new Error('No browser here')),
    failed,
  })
  const server = await startPageServer(folder, () => [], {
    connect: (...request) => bridge.connect(...request),
  })
  const heard: unknown[] = []
  const hear = (message: WindowMessage) => {
    if (message[0] === 'visible') throw new Error('Broken')
    heard.push(message)
  }
  const { secret } = bridge.open('main', hear, async () => new Uint8Array())
  const page = new WebSocket(`ws://127.0.0.1:${server.port}/bridge/${secret}`)
  await new Promise(done => page.on('open', done))
  for (const text of ['{', '["visible",true]', '["send","channel",[1]]']) page.send(text)
  await vi.waitFor(() => expect(heard).toEqual([['send', 'channel', [1]]]))
  expect(failed).toHaveBeenCalledTimes(2)
  await server.close()
})

test('a setting that cannot be written yet holds, and is written as soon as possible', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const store = new SettingsStore(join(folder, 'config.json'))
  const obstacle = `${store.path}.new`
  mkdirSync(obstacle)
  store.set('volume', 3)
  expect(store.get('volume')).toBe(3)
  expect(told).toHaveBeenCalledOnce()
  rmdirSync(obstacle)
  await vi.waitFor(() => expect(JSON.parse(readFileSync(store.path, 'utf8'))).toEqual({ volume: 3 }), 5000)
})
