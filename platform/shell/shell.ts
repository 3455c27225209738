import { randomBytes } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { fromBase64, toBase64 } from '#common/base64'
import { Emitter } from '#common/emitter'
import { Bridge, type BridgeOptions, type CapabilityMakers } from './bridge'
import { bridgeCodec } from './bridge-codec'
import { bridgeLine } from './bridge-line'
import { BrowserChoice } from './browser-choice'
import { type BrowserProcess, BrowserStartError } from './browser-process'
import { type LinkDownloadState, watchDownloads } from './downloads'
import { KeptFiles } from './kept-files'
import { type PageServer, pageOrigin, startPageServer } from './page-server'
import type { SettingsStore } from './settings-store'
import { ShellWindow, type WindowOptions } from './shell-window'
import { type StartUpOptions, startUpScript } from './start-up-script'
import { closeStrayWindows } from './stray-windows'

export interface ShellOptions {
  /** The student's browsers: the one that worked last, or the first that does, is taken. */
  executables: string[]
  headless: boolean
  /** The built pages. */
  pages: string
  /** Where the browser keeps its profiles. */
  folder: string
  /** Switches of the page engine, and those that only our own pages get. */
  switches: string[]
  ownSwitches: string[]
  /** The first version of a browser that our pages run in. */
  oldestBrowser: number
  /** Title of a window until its page has one. */
  title: string
  /** Product names for the user agent, put before the engine's own. */
  products: string
  /** Name of the global by which pages find the bridge. */
  bridgeName: string
  facts: Record<string, unknown>
  everywhere: Record<string, unknown>
  ownPages: Record<string, unknown>
  /** A further script for pages of ours, run behind the bridge. */
  script?: string
  /** Runs in every frame of our windows, those of other sites too, before the frame's own first line. */
  frameScript?: string
  stores: Record<string, SettingsStore>
  capabilities: CapabilityMakers
  /** What a page of this origin gets of stores, capabilities and messages in a window of this name. */
  lends: BridgeOptions['lends']
  /** Origins outside that are ours too: their top pages get the bridge. */
  trusted: string[]
  relayOrigins: string[]
  /** Pages may load before the services answer, and their requests wait. */
  servicesReady?: Promise<void>
  /** Local folders that pages may read, by the start of their addresses. */
  folders: Record<string, string>
}

export type ShellEvents = {
  /** A page sent a message on a channel. */
  message: [from: ShellWindow, channel: string, args: unknown[]]
  /** A page wrote a shared value. */
  global: [from: ShellWindow, name: string, value: unknown]
  /** A window has closed; `left` are still open. */
  closed: [window: ShellWindow, left: number]
  /** A page's process, or the whole browser, ended by itself. */
  lost: [what: string]
  /** A crash or another program has ended the browser of our pages, with these windows. */
  browserLost: [windows: ShellWindow[]]
  failed: [error: unknown]
  /** A window could not be opened. */
  notOpened: [error: unknown]
  /** A page of ours would have gone to an outside page. */
  outside: [address: string]
  /** A link in a window of ours led to a file: its name, then where it lies. */
  download: [window: ShellWindow, state: LinkDownloadState, file: string]
}

/** Windows on the student's browser, and the server that gives them their pages. */
export class Shell {
  readonly events = new Emitter<ShellEvents>()
  readonly windows = new Set<ShellWindow>()
  readonly keptFiles: KeptFiles
  readonly browsers: BrowserChoice
  /** Pages are lost because we end their process. */
  endsPages = false
  readonly #engines = new Map<'ours' | 'outside', Promise<BrowserProcess>>()
  readonly #forbidden = new Set<BrowserProcess>()
  /** Small pages of the shell itself, by path; each may answer a request in its own way. */
  readonly #pages: Map<string, (reply: ServerResponse) => void>
  #lastPage = 0
  #ending = false

  private constructor(
    readonly options: ShellOptions,
    readonly bridge: Bridge,
    readonly server: PageServer,
    pages: Map<string, (reply: ServerResponse) => void>,
  ) {
    this.#pages = pages
    this.keptFiles = new KeptFiles(options.pages, join(options.folder, 'kept-files'))
    this.browsers = new BrowserChoice(options.executables, join(options.folder, 'last-browser'))
  }

  static async start(options: ShellOptions): Promise<Shell> {
    const { stores, capabilities, lends, trusted, folders, servicesReady } = options
    const pages = new Map<string, (reply: ServerResponse) => void>()
    const bridge: Bridge = new Bridge({
      stores,
      capabilities,
      lends,
      trusted: () => [pageOrigin, ...trusted],
      engine: () => shell.engine('ours'),
      failed: error => shell.events.emit('failed', error),
    })
    const server = await startPageServer(options.pages, () => options.relayOrigins, {
      folders,
      servicesReady,
      handle(incoming, reply) {
        const page = pages.get(incoming.url ?? '')
        page?.(reply)
        return page !== undefined || bridge.serve(incoming, reply)
      },
      connect: (incoming, socket, head) => bridge.connect(incoming, socket, head),
    })
    const shell: Shell = new Shell(options, bridge, server, pages)
    return shell
  }

  isOurs(address: string): boolean {
    return [pageOrigin, ...this.options.trusted].includes(new URL(address).origin)
  }

  openWindow(options: WindowOptions): ShellWindow {
    const window = new ShellWindow(this, options)
    this.windows.add(window)
    return window
  }

  /** Ends the browser with all its windows; nobody is asked. */
  async end(): Promise<void> {
    this.#ending = true
    for (const window of this.windows) window.closing = true
    const engines = await Promise.allSettled(this.#engines.values())
    await Promise.allSettled(
      engines.map(engine => (engine.status === 'fulfilled' ? engine.value.close() : undefined)),
    )
    await this.server.close()
    for (const store of Object.values(this.options.stores)) store.flush()
  }

  /** Serves a small page under an address that nobody can guess. Hands back its path and what takes it away. */
  servePage(answer: (reply: ServerResponse) => void): { path: string; remove(): void } {
    const path = `/shell/${++this.#lastPage}-${randomBytes(12).toString('hex')}`
    this.#pages.set(path, answer)
    return { path, remove: () => this.#pages.delete(path) }
  }

  /** The browser process for our pages, or the one apart for outside pages; started when first needed. */
  engine(kind: 'ours' | 'outside'): Promise<BrowserProcess> {
    return this.#engines.get(kind) ?? this.#startEngine(kind)
  }

  /** Takes the next browser in place of one that may not be driven. False when there is none. */
  passOver(kind: 'ours' | 'outside', engine: BrowserProcess): boolean {
    if (this.#forbidden.has(engine)) return true
    if (!this.browsers.takeOut(engine)) return false
    this.#forbidden.add(engine)
    void this.#startEngine(kind, engine.close())
    return true
  }

  #startEngine(kind: 'ours' | 'outside', ready = Promise.resolve()): Promise<BrowserProcess> {
    const { headless, switches, ownSwitches, oldestBrowser, folder } = this.options
    const started = ready.then(() =>
      this.browsers.start({
        headless,
        oldest: oldestBrowser,
        profile: join(folder, kind === 'ours' ? 'browser' : 'browser-outside'),
        switches:
          kind === 'ours'
            ? [
                ...switches,
                ...ownSwitches,
                `--host-resolver-rules=MAP 127.0.0.1:80 127.0.0.1:${this.server.port}`,
              ]
            : switches,
      }),
    )
    this.#engines.set(kind, started)
    if (kind === 'ours')
      void started
        .then(engine => Promise.all([this.#watchDownloads(engine), this.#closeStrays(engine)]))
        .catch(() => {})
    started.then(
      engine => {
        engine.program.once('exit', code => {
          // Its windows open in the next one.
          if (this.#forbidden.has(engine)) return
          this.#engines.delete(kind)
          if (!this.#ending) this.events.emit('lost', 'browser')
          const error = new BrowserStartError(`The browser ended with ${code}`)
          const windows = [...this.windows].filter(({ engineKind }) => engineKind === kind)
          // A system that shuts down ends it well, and so does "退出" on a Mac.
          if (kind === 'ours' && code !== 0 && !this.#ending)
            this.events.emit(
              'browserLost',
              windows.filter(({ hasOpened, closing }) => hasOpened && !closing),
            )
          for (const window of windows) window.ended(error)
        })
        if (kind === 'ours') void engine.trust([pageOrigin, ...this.options.trusted])
      },
      () => this.#engines.delete(kind),
    )
    return started
  }

  async #watchDownloads(engine: BrowserProcess): Promise<void> {
    await watchDownloads(engine.control, this.windows, (window, state, file) =>
      this.events.emit('download', window, state, file),
    )
  }

  /** Outside pages have a browser of their own, where they may open what they like. */
  #closeStrays({ control }: BrowserProcess): Promise<void> {
    return closeStrayWindows(control, {
      isShells: address => this.#pages.has(new URL(address).pathname),
      // What the relay brings is the school's.
      isOwnPage: address =>
        address.startsWith(`${pageOrigin}/`) && !address.startsWith(`${pageOrigin}/relay/`),
      handOver: address => this.events.emit('outside', address),
    })
  }

  /** The engine's user agent with our products in front, by which pages know the desktop client. */
  userAgent({ userAgent }: BrowserProcess): string {
    return userAgent.replace(/(Headless)?Chrome\//, `${this.options.products} Chrome/`)
  }

  startUpSource(secret: string, windowName: string): string {
    const { bridgeName, facts, everywhere, ownPages, trusted, script = '' } = this.options
    const options: StartUpOptions = {
      origin: pageOrigin,
      sockets: `ws://127.0.0.1:${this.server.socketPort}`,
      trusted: [pageOrigin, ...trusted],
      secret,
      bridgeName,
      facts: { ...facts, windowName },
      everywhere,
      ownPages,
    }
    const codec = `(${bridgeCodec})({ toBase64: ${toBase64}, fromBase64: ${fromBase64} })`
    return `(${startUpScript})(${JSON.stringify(options)}, ${codec}, ${bridgeLine});${script}`
  }
}
