import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { Bridge, type WindowMessage } from './bridge'
import { startPageServer } from './page-server'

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
