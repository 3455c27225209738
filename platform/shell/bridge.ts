import { randomBytes } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { text } from 'node:stream/consumers'
import type { WebSocket, WebSocketServer } from 'ws'
import * as base64 from '#common/base64'
import { bridgeCodec } from './bridge-codec'
import type { BrowserProcess } from './browser-process'
import type { PageContext } from './page-context'
import type { SettingsStore } from './settings-store'
import type { PageMessage, PageSnapshot, ShellMessage } from './start-up-script'

export type CapabilityMakers = Record<string, (page: PageContext) => object>

/** Messages that concern the window itself. The bridge deals with the others, and with the shared values. */
export type WindowMessage = Extract<
  PageMessage,
  ['send' | 'global' | 'close' | 'leaving' | 'visible' | 'focused' | 'resized' | 'outside', ...unknown[]]
>

export interface BridgeOptions {
  stores: Record<string, SettingsStore>
  capabilities: CapabilityMakers
  /** Origins whose pages may connect. */
  trusted(): string[]
  engine(): Promise<BrowserProcess>
  /** Hears of messages that could not be dealt with. */
  failed(error: unknown): void
}

const path = /^\/bridge\/([\w-]+)$/

/** The main process's end of every page's bridge: shared values, settings and capabilities. */
export class Bridge {
  readonly #globals: Record<string, unknown> = {}
  readonly #ends = new Map<string, BridgeEnd>()
  #server: Promise<WebSocketServer> | undefined
  #writer: BridgeEnd | undefined

  constructor(readonly options: BridgeOptions) {
    for (const [name, store] of Object.entries(options.stores))
      store.changes.on('change', (key, value) =>
        this.#tellAll(value === undefined ? ['store', name, key] : ['store', name, key, value], this.#writer),
      )
  }

  /** The end of a new window. Its secret goes into the window's start-up script. */
  open(
    windowName: string,
    hear: (message: WindowMessage) => void,
    picture: PageContext['picture'],
  ): BridgeEnd {
    // Loaded while the window opens.
    this.#server ??= import('ws').then(
      library => new library.WebSocketServer({ noServer: true, maxPayload: 512 * 1024 * 1024 }),
    )
    const end = new BridgeEnd(this, windowName, hear, picture)
    this.#ends.set(end.secret, end)
    return end
  }

  forget(end: BridgeEnd): void {
    this.#ends.delete(end.secret)
  }

  getGlobal(name: string): unknown {
    return this.#globals[name]
  }

  setGlobal(name: string, value: unknown, from?: BridgeEnd): void {
    this.#globals[name] = value
    this.#tellAll(['global', name, value], from)
  }

  /** Every other window hears of the change; the writer's own page is already ahead. */
  store(name: string, key: string | undefined, value: unknown, from: BridgeEnd): void {
    const store = this.options.stores[name]
    this.#writer = from
    try {
      if (key === undefined) store?.clear()
      else store?.set(key, value)
    } finally {
      this.#writer = undefined
    }
  }

  get globals(): Record<string, unknown> {
    return this.#globals
  }

  /**
   * Answers a page that is starting; false when the request is not for the bridge. The secret is the request's body:
   * addresses can be read by every script of the page.
   */
  serve(incoming: IncomingMessage, reply: ServerResponse): boolean {
    if (incoming.url !== '/bridge') return false
    void this.#answer(incoming, reply).catch(() => reply.destroy())
    return true
  }

  async #answer(incoming: IncomingMessage, reply: ServerResponse): Promise<void> {
    const end = this.#endFor(incoming, await text(incoming))
    if (!end) {
      reply.writeHead(403).end()
      return
    }
    const headers = {
      'content-type': 'application/json',
      'cache-control': 'no-store',
      'access-control-allow-origin': incoming.headers.origin ?? 'null',
    }
    reply.writeHead(200, headers).end(JSON.stringify(await end.snapshot()))
  }

  connect(incoming: IncomingMessage, socket: Duplex, head: Buffer): void {
    const end = this.#endFor(incoming, path.exec(incoming.url ?? '')?.[1] ?? '')
    if (end)
      void this.#server?.then(server =>
        server.handleUpgrade(incoming, socket, head, page => end.attach(page)),
      )
    else socket.destroy()
  }

  #endFor({ headers }: IncomingMessage, secret: string): BridgeEnd | undefined {
    const trusted = headers.origin === undefined || this.options.trusted().includes(headers.origin)
    return trusted ? this.#ends.get(secret) : undefined
  }

  #tellAll(message: ShellMessage, except?: BridgeEnd): void {
    for (const end of this.#ends.values()) if (end !== except) end.tell(message)
  }
}

/** One window's end; it outlives the window's pages, of which one at a time is connected. */
export class BridgeEnd {
  readonly secret = randomBytes(24).toString('base64url')
  #socket: WebSocket | undefined
  #closed = Promise.resolve()
  #page = new AbortController()
  #capabilities: Record<string, Record<string, (...args: unknown[]) => unknown>> = {}
  #codec = bridgeCodec(base64)

  constructor(
    readonly bridge: Bridge,
    readonly windowName: string,
    readonly hear: (message: WindowMessage) => void,
    readonly picture: PageContext['picture'],
  ) {}

  send(channel: string, args: unknown[]): void {
    this.tell(['send', channel, args])
  }

  tell(message: ShellMessage): void {
    this.#socket?.send(this.#codec.encode(message))
  }

  /** Hears the last page out, then forgets the window. */
  async close(): Promise<void> {
    await this.#pageGone()
    this.#page.abort()
    this.#socket?.terminate()
    this.bridge.forget(this)
  }

  #pageGone(): Promise<unknown> {
    return Promise.race([this.#closed, new Promise(done => setTimeout(done, 300))])
  }

  /** What a new page of the window reads at once. The last words of the page before it come first. */
  async snapshot(): Promise<PageSnapshot> {
    await this.#pageGone()
    this.#page.abort()
    this.#page = new AbortController()
    const context: PageContext = {
      windowName: this.windowName,
      signal: this.#page.signal,
      picture: this.picture,
      engine: this.bridge.options.engine,
    }
    this.#capabilities = Object.fromEntries(
      Object.entries(this.bridge.options.capabilities).map(([name, make]) => [
        name,
        make(context) as Record<string, () => unknown>,
      ]),
    )
    return {
      globals: this.bridge.globals,
      stores: Object.fromEntries(
        Object.entries(this.bridge.options.stores).map(([name, store]) => [
          name,
          { path: store.path, values: store.values },
        ]),
      ),
      capabilities: Object.fromEntries(
        Object.entries(this.#capabilities).map(([name, methods]) => [name, Object.keys(methods)]),
      ),
    }
  }

  attach(socket: WebSocket): void {
    const page = this.#page
    const codec = bridgeCodec(base64)
    this.#codec = codec
    this.#socket = socket
    this.#closed = new Promise(done =>
      socket.on('close', () => {
        page.abort()
        if (this.#socket === socket) this.#socket = undefined
        done()
      }),
    )
    socket.on('error', () => socket.terminate())
    const reply = (message: ShellMessage) => {
      if (socket.readyState === socket.OPEN) socket.send(codec.encode(message))
    }
    const hear = (text: string) => {
      const message = codec.decode(text, (id, args) => reply(['callback', id, args])) as PageMessage
      if (message[0] === 'global') {
        this.bridge.setGlobal(message[1], message[2], this)
        this.hear(message)
      } else if (message[0] === 'store') this.bridge.store(message[1], message[2], message[3], this)
      else if (message[0] === 'callback') codec.call(message[1], message[2])
      else if (message[0] === 'call') {
        const [, id, capability, method, args] = message
        this.#call(capability, method, args).then(
          value => reply(['answer', id, value]),
          error => reply(['failure', id, { message: String(error?.message ?? error), code: error?.code }]),
        )
      } else this.hear(message)
    }
    socket.on('message', data => {
      // What goes wrong with one message must not cut off the page.
      try {
        hear(String(data))
      } catch (error) {
        this.bridge.options.failed(error)
      }
    })
  }

  async #call(capability: string, method: string, args: unknown[]): Promise<unknown> {
    const methods = Object.hasOwn(this.#capabilities, capability) ? this.#capabilities[capability]! : {}
    if (!Object.hasOwn(methods, method)) throw new Error(`There is no ${capability}.${method}`)
    return methods[method]!(...args)
  }
}
