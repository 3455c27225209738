import { randomBytes } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { text } from 'node:stream/consumers'
import type { WebSocketServer } from 'ws'
import type { BrowserProcess } from './browser-process'
import { type Lent, LoadedPage } from './loaded-page'
import type { PageContext } from './page-context'
import { pageOrigin } from './page-server'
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
  lends(windowName: string, origin: string): Lent
  /** Origins whose pages may connect. */
  trusted(): string[]
  engine(): Promise<BrowserProcess>
  /** Hears of messages that could not be dealt with. */
  failed(error: unknown): void
}

/** A browser names it with each request that a page can make here. */
const originOf = ({ headers }: IncomingMessage) => headers.origin ?? pageOrigin

const path = /^\/bridge\/([\w-]+)\/(\d+)$/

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
    reply.writeHead(200, headers).end(JSON.stringify(await end.snapshot(originOf(incoming))))
  }

  connect(incoming: IncomingMessage, socket: Duplex, head: Buffer): void {
    const [, secret = '', number] = path.exec(incoming.url ?? '') ?? []
    const end = this.#endFor(incoming, secret)
    if (end)
      void this.#server?.then(server => {
        const page = end.page(Number(number), originOf(incoming))
        if (page) server.handleUpgrade(incoming, socket, head, connection => page.attach(connection))
        else socket.destroy()
      })
    else socket.destroy()
  }

  #endFor(incoming: IncomingMessage, secret: string): BridgeEnd | undefined {
    return this.options.trusted().includes(originOf(incoming)) ? this.#ends.get(secret) : undefined
  }

  #tellAll(message: ShellMessage, except?: BridgeEnd): void {
    for (const end of this.#ends.values()) if (end !== except) end.tell(message)
  }
}

/** One window's end; it outlives the window's pages, of which one at a time is there. */
export class BridgeEnd {
  readonly secret = randomBytes(24).toString('base64url')
  #page: LoadedPage | undefined
  /** Of the page that is there. One that has moved on may still have a connection under way. */
  #number = 0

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
    this.#page?.tell(message)
  }

  /** The page that is there, if it has this number and origin: the one before it has known the secret, too. */
  page(number: number, origin: string): LoadedPage | undefined {
    const isThere = number === this.#number && origin === this.#page?.options.origin && !this.#page.gone
    return isThere ? this.#page : undefined
  }

  /** Hears the last page out, then forgets the window. */
  async close(): Promise<void> {
    await this.#page?.lastWords()
    this.#page?.cutOff()
    this.bridge.forget(this)
  }

  /** What a new page of the window reads at once. The last words of the page before it come first. */
  async snapshot(origin: string): Promise<PageSnapshot> {
    await this.#page?.lastWords()
    this.#page?.end()
    const { stores, capabilities, lends, engine, failed } = this.bridge.options
    const lent = lends(this.windowName, origin)
    const page = new LoadedPage({
      origin,
      lent,
      capabilities,
      context: { windowName: this.windowName, picture: this.picture, engine },
      hear: message => this.#hear(message),
      failed,
    })
    this.#page = page
    return {
      page: ++this.#number,
      globals: this.bridge.globals,
      stores: Object.fromEntries(
        Object.entries(stores)
          .filter(([name]) => lent.stores.includes(name))
          .map(([name, store]) => [name, { path: store.path, values: store.values }]),
      ),
      capabilities: Object.fromEntries(
        Object.entries(page.capabilities).map(([name, methods]) => [name, Object.keys(methods)]),
      ),
    }
  }

  #hear(message: WindowMessage | Extract<PageMessage, ['store', ...unknown[]]>): void {
    if (message[0] === 'store') {
      this.bridge.store(message[1], message[2], message[3], this)
      return
    }
    if (message[0] === 'global') this.bridge.setGlobal(message[1], message[2], this)
    this.hear(message)
  }
}
