/*
 * Runs a real shell in a temporary folder and checks its bridge with pages that are played in
 * Node. Each test opens a window's end on `shell.bridge`, then hands its secret to `startPage`,
 * which runs the shell's start-up source in a context of its own and gives back the page's
 * `desktop`. Calls and messages travel over real sockets, in one test through `poorLine`, which
 * keeps breaking them. The shell, its folder and `signals` are made anew before each test.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { CapabilityMakers, WindowMessage } from './bridge'
import type { PageBridge } from './page-bridge'
import { SettingsStore } from './settings-store'
import { Shell, type ShellOptions } from './shell'

type AnyPage = PageBridge<
  Record<string, unknown[]>,
  Record<string, unknown[]>,
  Record<string, unknown>,
  { work: Record<string, (...args: unknown[]) => Promise<unknown>> },
  unknown
>

let folder = ''
let shell: Shell
let capabilities: CapabilityMakers
/** Of each page, in order. */
let signals: AbortSignal[]
const everything = { capabilities: ['work'], channels: ['news', 'channel'], stores: ['notes', 'secrets'] }
const guestOrigin = 'https://school.example'
const guest = { capabilities: [], channels: ['news'], stores: ['notes'] }
const failed = vi.fn()
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'tavomi-bridge-'))
  signals = []
  capabilities = {
    // The bridge makes this object for a page that is lent `work`, so `signals` gains an entry for
    // such a page and stays empty for a guest.
    work({ signal }) {
      signals.push(signal)
      return {
        async double(number: number, hear: (text: string) => void) {
          hear(`${number} begins`)
          // Calls overlap and finish out of order: 6 waits six milliseconds and 7 waits none, so 7
          // can end first. Answers must therefore be matched to their calls.
          await new Promise(done => setTimeout(done, number % 7))
          hear(`${number} ends`)
          return number * 2
        },
      }
    },
  }
  const options = {
    ...{ folder, pages: folder, capabilities, bridgeName: 'desktop', trusted: [guestOrigin] },
    stores: {
      notes: new SettingsStore(join(folder, 'notes')),
      secrets: new SettingsStore(join(folder, 'secrets')),
    },
    lends: (_window: string, origin: string) => (origin === guestOrigin ? guest : everything),
  }
  shell = await Shell.start(options as unknown as ShellOptions)
  shell.events.on('failed', failed)
})
afterEach(async () => {
  await shell.end()
  rmSync(folder, { recursive: true })
})

/** Starts a page of a window as the browser does, with its sockets led to this port. */
async function startPage(secret: string, port = shell.server.socketPort, origin = 'http://127.0.0.1') {
  const address = `http://127.0.0.1:${shell.server.port}/bridge`
  const request = { method: 'POST', body: secret, headers: { origin } }
  // Fetched ahead, as the request object below holds its text from the start. This request also
  // makes the bridge end the window's previous page.
  const responseText = await (await fetch(address, request)).text()
  const sockets: WebSocket[] = []
  let left = false
  let tries = 0
  const window = { addEventListener() {}, top: {} }
  window.top = window
  const page = {
    window,
    document: window,
    location: { origin: 'http://127.0.0.1', pathname: '/' },
    navigator: { userAgent: '' },
    // After `leave` a pending timer still fires but does no work, so the script cannot connect
    // again for a page that is gone.
    setTimeout: (work: () => void, pause: number) => setTimeout(() => left || work(), pause),
    XMLHttpRequest: class {
      responseText = responseText
      open() {}
      send() {
        // The first request of each page fails, so a page starts only if the script asks a second
        // time.
        if (tries++ === 0) throw new Error('Cut')
      }
    },
    WebSocket: class extends WebSocket {
      constructor(address: string) {
        super(address.replace(/:\d+/, `:${port}`), { origin })
        // Without a listener, the error of a refused or broken socket would be thrown as an
        // uncaught one.
        this.on('error', () => {})
        sockets.push(this)
      }
    },
  }
  runInNewContext(shell.startUpSource(secret, 'main'), page)
  return {
    desktop: (page as unknown as { desktop: AnyPage }).desktop,
    send: (text: string) => sockets.at(-1)!.send(text),
    leave() {
      // Set before the socket closes, since the close may make the script plan a new connection.
      // Code 1001 stands for going away.
      left = true
      sockets.at(-1)!.close(1001)
    },
  }
}

/** A way to the bridge that is cut again and again, after more bytes each time: anywhere in a message. */
async function poorLine(): Promise<{ port: number; cuts(): number; close(): void }> {
  let cuts = 0
  const server = createServer(page => {
    // Both directions draw on this one allowance. It grows with the cuts, 400 bytes at first, 461
    // after one and 1010 after ten, so the break moves through the messages and longer ones can
    // get through later.
    let left = 400 + 61 * cuts
    const main = connect(shell.server.socketPort, '127.0.0.1')
    const pass = (from: Socket, to: Socket) => {
      from.on('error', () => {})
      from.on('close', () => to.destroy())
      from.on('data', data => {
        // With 50 bytes left and 200 arriving, 50 go on, `left` falls to -150 and the connection
        // is cut.
        to.write(data.subarray(0, left))
        left -= data.length
        if (left > 0 || from.destroyed) return
        cuts++
        from.destroy()
      })
    }
    pass(page, main)
    pass(main, page)
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  return { port: (server.address() as AddressInfo).port, cuts: () => cuts, close: () => server.close() }
}

test('connections that end in the middle of calls cost no call, and none comes twice', async () => {
  const numbers = Array.from({ length: 100 }, (_, index) => index)
  const sent: unknown[] = []
  const end = shell.bridge.open(
    'main',
    message => sent.push(message[2]),
    async () => new Uint8Array(),
  )
  const line = await poorLine()
  const { desktop, leave } = await startPage(end.secret, line.port)

  const told: unknown[] = []
  const heard: string[] = []
  desktop.on('news', number => told.push(number))
  // The hundred rounds start in one go, so that calls, sends from the page and sends from the
  // shell are under way together when the line breaks.
  const answers = numbers.map(number => {
    desktop.send('news', number)
    end.send('news', [number])
    return desktop.capabilities.work.double!(number, (text: string) => heard.push(text))
  })
  expect(await Promise.all(answers)).toEqual(numbers.map(number => number * 2))
  expect([told, sent]).toEqual([numbers, numbers.map(number => [number])])
  // `double` reports its beginning before it waits, so beginnings keep the order of the calls.
  // Endings need not, and are checked only for repeats and number: 100 calls with two reports each
  // make 200.
  expect(heard.filter(text => text.endsWith('begins'))).toEqual(numbers.map(number => `${number} begins`))
  expect(new Set(heard).size).toBe(heard.length)
  expect(heard).toHaveLength(200)
  // Without this the test could pass over a line that was hardly ever cut.
  expect(line.cuts()).toBeGreaterThan(10)
  expect(signals[0]!.aborted).toBe(false)
  leave()
  line.close()
})

test.for(['a goodbye', 'the next page', 'the end of the window'])(
  'what a page has started ends with %s',
  async how => {
    const end = shell.bridge.open(
      'main',
      () => {},
      async () => new Uint8Array(),
    )
    const page = await startPage(end.secret)
    expect(await page.desktop.capabilities.work.double!(1, () => {})).toBe(2)
    expect(signals[0]!.aborted).toBe(false)
    if (how === 'a goodbye') page.leave()
    else if (how === 'the end of the window') await end.close()
    else {
      // The new page uses the same secret, and the bridge ends the first page while it answers
      // this one. Only the first page's signal may be aborted.
      const next = await startPage(end.secret)
      expect(await next.desktop.capabilities.work.double!(2, () => {})).toBe(4)
      expect(signals[1]!.aborted).toBe(false)
      next.leave()
    }
    await vi.waitFor(() => expect(signals[0]!.aborted).toBe(true))
    page.leave()
  },
)

test('a message that fails does not cut off its page', async () => {
  const heard: unknown[] = []
  const hear = (message: WindowMessage) => {
    if (message[0] === 'visible') throw new Error('Broken')
    heard.push(message)
  }
  const { secret } = shell.bridge.open('main', hear, async () => new Uint8Array())
  const { desktop, send, leave } = await startPage(secret)
  desktop.send('channel', 1)
  await vi.waitFor(() => expect(heard).toHaveLength(1))
  // The first text is no JSON, the second makes `hear` throw, and the third must still arrive. Raw
  // sends need an open socket, which the wait above has made sure of.
  for (const text of ['{', '["visible",true]', '["send","channel",[2]]']) send(text)
  await vi.waitFor(() => expect(heard.at(-1)).toEqual(['send', 'channel', [2]]))
  expect(failed).toHaveBeenCalledTimes(2)
  leave()
})

test('a socket is for the window’s own page alone', async () => {
  const { secret } = shell.bridge.open(
    'main',
    () => {},
    async () => new Uint8Array(),
  )
  const { leave } = await startPage(secret)
  const opens = (path: string, headers = {}) =>
    new Promise(done => {
      const socket = new WebSocket(`ws://127.0.0.1:${shell.server.socketPort}/bridge/${path}`, { headers })
      socket.on('error', () => done(false)).on('open', () => done(true))
    })
  expect(await opens('made-up/1')).toBe(false)
  // Pages are numbered from 1, so 0 is never the page that is there.
  expect(await opens(`${secret}/0`)).toBe(false)
  expect(await opens(`${secret}/1`, { host: 'school.example' })).toBe(false)
  expect(await opens(`${secret}/1`, { origin: 'http://localhost:9000' })).toBe(false)
  // The page before this one may have been from elsewhere, and knows the window's secret.
  expect(await opens(`${secret}/1`, { origin: guestOrigin })).toBe(false)
  expect(await opens(`${secret}/1`, { origin: 'http://127.0.0.1' })).toBe(true)
  leave()
})

test('a page uses what is lent to its origin, and nothing else', async () => {
  const heard: unknown[] = []
  const { stores } = shell.options
  stores.secrets!.set('key', 1)
  const { secret } = shell.bridge.open(
    'class',
    message => heard.push(message),
    async () => new Uint8Array(),
  )
  const { desktop, send, leave } = await startPage(secret, undefined, guestOrigin)
  expect(Object.keys(desktop.capabilities)).toEqual([])
  expect(desktop.store('secrets').store).toEqual({})
  const answers: string[] = []
  desktop.store('notes').onDidChange('told', () => answers.push('notes'))
  desktop.store('secrets').onDidChange('told', () => answers.push('secrets'))

  // What is not lent goes out ahead of what is. Once the `news` has arrived alone, the `channel`
  // message before it was dropped and not merely late.
  desktop.store('secrets').set('key', 2)
  desktop.send('channel', 1)
  desktop.store('notes').set('key', 3)
  desktop.send('news', 4)
  await vi.waitFor(() => expect(heard).toEqual([['send', 'news', [4]]]))
  // The page's script offers no capabilities here, so the call is written by hand to reach the
  // bridge itself. The `news` after it shows when the call has been passed.
  send('["call",1,"work","double",[1]]')
  desktop.send('news', 5)
  await vi.waitFor(() => expect(heard).toHaveLength(2))
  expect([stores.notes!.get('key'), stores.secrets!.get('key')]).toEqual([3, 1])
  expect(signals).toEqual([])
  // `secrets` changes first, so if the page were told of it, it would stand in the list before
  // `notes`.
  for (const name of ['secrets', 'notes']) stores[name]!.set('told', true)
  await vi.waitFor(() => expect(answers).toEqual(['notes']))
  leave()
})
