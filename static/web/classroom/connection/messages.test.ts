// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Messages } from './messages'

/** The page's sockets to the messages, newest last. */
const sockets = vi.hoisted(() => [] as Map<string, (payload?: unknown) => void>[])
vi.mock('../../shell/router', () => ({ WebRouter: {} }))
// Each call of `io` adds a map of its handlers, so the test can fire events by hand and count
// connections by the length of `sockets`.
vi.mock('socket.io-client', () => ({
  io() {
    const handlers = new Map<string, () => void>()
    sockets.push(handlers)
    const socket = {
      active: true,
      on: (event: string, handler: () => void) => handlers.set(event, handler),
      off: () => socket,
      close: () => socket,
    }
    return socket
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  sockets.length = 0
})
afterEach(() => vi.useRealTimers())

test.each([
  ['has left', (messages: Messages) => messages.logout()],
  ['has made room for another one', () => sockets[0]!.get('kicked')!()],
])('a page that %s just after it has lost its line stays away', async (_, leaves) => {
  // Outside class `login` returns early, and there would be no socket to fire events on.
  const messages = new Messages({ inClass: true })
  messages.open({ qim_id: 'u-7', qim_token: 'T' } as never)
  sockets[0]!.get('connect')!()
  sockets[0]!.get('disconnect')!()
  await leaves(messages)
  // Twice the `loginPause` of 1000 ms, so a login timer that leaving had not cleared would have
  // fired by now and shown up as a second socket.
  await vi.advanceTimersByTimeAsync(2000)
  expect(sockets).toHaveLength(1)
})
