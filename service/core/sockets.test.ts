/*
 * Real socket.io and WebSocket clients talk to a service whose three small areas exist only here.
 * Before each test the service starts first, because the page server is given its origin;
 * afterwards the clients close before the two servers. Clients made by connect reach the service
 * through the page server's relay, while plain sockets go to it directly.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { io, type Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { type PageServer, startPageServer } from '#platform/shell/page-server'
import { type Service, startService } from './service'

const path = '/class/websocket'
const folder = mkdtempSync(join(tmpdir(), 'tavomi-sockets-'))
let service: Service
let pages: PageServer
let sockets: Socket[] = []

/** Two classrooms on one path, each of which answers with its own name, and an echo beside them. */
beforeEach(async () => {
  // Answering with the length shows that the whole text arrived without sending it back.
  const room = (name: string, type = '') => ({
    type,
    enter: () => (_event: string, text: string) => ({ said: `${name} ${text.length}` }),
  })
  service = await startService({
    folder,
    areas: [
      { name: 'first', register: ({ sockets }) => void sockets.io(path, room('first')) },
      { name: 'second', register: ({ sockets }) => void sockets.io(path, room('second', '1')) },
      {
        name: 'echo',
        register: ({ sockets }) => sockets.ws('/echo', socket => text => socket.send(text)),
      },
    ],
  })
  pages = await startPageServer(folder, () => [service.origin])
})
afterEach(async () => {
  for (const socket of sockets) socket.close()
  sockets = []
  await pages.close()
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * Puts the client on the list that afterEach closes. The delays of 20 ms keep the wait for a
 * reconnection short, and forceNew gives each client a connection of its own, so cutting one says
 * nothing about another.
 */
function connect(transport: string, query = {}): Socket {
  const socket = io(`http://127.0.0.1:${pages.port}`, {
    path: `/relay/http/${new URL(service.origin).host}${path}`,
    transports: [transport],
    query,
    reconnectionDelay: 20,
    reconnectionDelayMax: 20,
    forceNew: true,
  })
  sockets.push(socket)
  return socket
}

test.for(['websocket', 'polling'])('by %s, through the relay', async transport => {
  const first = connect(transport)
  const second = connect(transport, { type: '1' })
  // Three million characters exceed the 1 MB that socket.io accepts by default, so this passes
  // only with the raised maxHttpBufferSize.
  const project = 'x'.repeat(3_000_000)
  expect(await first.emitWithAck('join', project)).toEqual({ said: 'first 3000000' })
  expect(await second.emitWithAck('join', '')).toEqual({ said: 'second 0' })

  const release = service.control.disturb(path, { cut: true })
  // Both listeners must be in place before the drop, or the events could pass unheard.
  const lost = new Promise(done => first.once('disconnect', done))
  const refused = new Promise(done => first.io.once('reconnect_error', done))
  service.control.drop(path)
  await lost
  await refused
  expect(first.connected).toBe(false)
  // The client is still offline here: the next emit waits in its buffer until a reconnection
  // succeeds.
  release()
  expect(await first.emitWithAck('join', '')).toEqual({ said: 'first 0' })
})

test('plain sockets reach their area, and no other path opens one', async () => {
  const open = (path: string) => {
    // Only the first "http" is replaced, which turns the scheme into "ws".
    const socket = new WebSocket(service.origin.replace('http', 'ws') + path)
    return new Promise<string>(done => {
      socket.on('open', () => socket.send('hello'))
      socket.on('message', data => done(String(data)))
      socket.on('error', () => done('refused'))
    })
  }
  expect(await open('/echo')).toBe('hello')
  expect(await open('/elsewhere')).toBe('refused')
})
