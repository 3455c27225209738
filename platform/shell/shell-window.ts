import { setTimeout as pause } from 'node:timers/promises'
import type { Protocol } from 'puppeteer-core'
import { Emitter } from '#common/emitter'
import { escapeXml } from '#common/xml-text'
import type { BridgeEnd, WindowMessage } from './bridge'
import type { PageSession } from './browser-control'
import { BrowserForbiddenError, type BrowserProcess } from './browser-process'
import { pageOrigin } from './page-server'
import { runInFrames } from './run-in-frames'
import type { Shell } from './shell'

export interface WindowOptions {
  /** What the application calls the window, such as "main"; several windows may have the same name. */
  name: string
  address: string
  /** Size of the page, without the window's frame. */
  size: [width: number, height: number]
  minimum?: [width: number, height: number]
  /** Open it maximised; a function decides by the work area of the screen. */
  maximised?: boolean | ((workArea: { width: number; height: number }) => boolean)
  /** Shown at once, until the page paints. A window without one shows its page first. */
  background?: string
  title?: string
  /**
   * Pages of ours have the bridge. A bare one is the shell's own and has none. An outside page gets nothing of ours,
   * and a browser process and a profile apart.
   */
  page?: 'ours' | 'bare' | 'outside'
  /** Opens in the middle of this window, and comes to the front with it. */
  over?: ShellWindow
  /** Asked whenever the student or the application wants to close the window, or the student to load it afresh. */
  mayClose?(reason: 'close' | 'reload'): boolean
  /** What has to be done before the window that may close does so. */
  beforeClose?(): Promise<unknown>
}

export type WindowEvents = {
  /** The page moves to another document by itself. */
  navigating: []
  /** No longer minimised. */
  restored: []
  loaded: []
  /** The page could not be loaded. An aborted load does not count. */
  loadFailed: [address: string]
  /** The page's process has ended. */
  lost: []
  closed: []
}

export class ShellWindow {
  readonly events = new Emitter<WindowEvents>()
  /** True from the start of the opening to the end of the window. */
  open = true
  /** Its first page is there, or was. */
  hasOpened = false
  /** Where its page stands, which may have moved on since the window was opened. */
  address: string
  /** It is on its way out, and nothing holds it up any more. */
  closing = false
  readonly #end: BridgeEnd | undefined
  readonly #session: Promise<PageSession | undefined>
  #blank = ''
  #targetId = ''
  #devTools: string | undefined
  #windowId = 0
  #minimised = false
  /** The window's page has come, in place of the blank one or of the browser's page about a failure. */
  #pageShown = false
  #started = false
  #dialogOpen = false
  #reloading = false
  #leaving: ((reason: 'navigation' | 'close') => void) | undefined
  #lastReason: 'navigation' | 'close' | undefined
  /** Where a page in a frame, from another host, would take the whole window. */
  #led: string | undefined

  constructor(
    readonly shell: Shell,
    readonly options: WindowOptions,
  ) {
    this.address = options.address
    const ours = (options.page ?? 'ours') === 'ours'
    if (ours)
      this.#end = shell.bridge.open(
        options.name,
        message => this.#hear(message),
        () => this.#picture(),
      )
    this.#session = this.#start().catch(async error => {
      // If somebody has closed it meanwhile, we hear of that a moment later.
      await pause(1000)
      this.ended(error)
      return undefined
    })
  }

  get engineKind(): 'ours' | 'outside' {
    return this.options.page === 'outside' ? 'outside' : 'ours'
  }

  /** Sends a message to the window's page; it is dropped while there is none. */
  send(channel: string, ...args: unknown[]): void {
    this.#end?.send(channel, args)
  }

  async load(address: string): Promise<void> {
    const answer = (await this.ask('Page.navigate', { url: this.#blank })) as
      | { errorText?: string }
      | undefined
    const session = await this.#session
    // The page that is there has refused to go.
    if (session && answer && !answer.errorText) await this.#sendOn(session, address)
  }

  /** Of a page that the browser leads elsewhere, the title bar shows the next address, with the login in it. */
  async #sendOn(session: PageSession, address: string): Promise<void> {
    const isThere = `document.readyState === 'complete' && location.href === ${JSON.stringify(this.#blank)}`
    const go = `(location.replace(${JSON.stringify(address)}), true)`
    while (this.open) {
      const answer = await session
        .send('Runtime.evaluate', { expression: `${isThere} && ${go}`, returnByValue: true })
        // On a busy computer the blank page may have no document yet.
        .catch(() => undefined)
      if (answer?.result.value === true) return
      await pause(10)
    }
  }

  /** Brings the window to the front, out of the task bar too. */
  async show(): Promise<void> {
    if ((await this.#bounds())?.windowState === 'minimized') await this.#setBounds({ windowState: 'normal' })
    await this.ask('Page.bringToFront')
  }

  async maximise(): Promise<void> {
    // The browser refuses to go from one special state to another.
    if ((await this.#bounds())?.windowState === 'minimized') await this.#setBounds({ windowState: 'normal' })
    await this.#setBounds({ windowState: 'maximized' })
  }

  /** Asks first, as the student's own click on the close button does. */
  async close(): Promise<void> {
    if (this.closing || this.options.mayClose?.('close') === false) return
    this.closing = true
    await this.options.beforeClose?.()
    await this.destroy()
  }

  /** Closes the window without asking anybody, its page included. */
  async destroy(): Promise<void> {
    this.closing = true
    await this.#session
    if (!this.open || !this.#targetId) return
    const closed = new Promise<void>(done => this.events.once('closed', done))
    const engine = await this.shell.engine(this.engineKind)
    await engine.control.send('Target.closeTarget', { targetId: this.#targetId }).catch(() => this.ended())
    await closed
  }

  async setTitle(title: string): Promise<void> {
    await this.ask('Runtime.evaluate', { expression: `document.title = ${JSON.stringify(title)}` })
  }

  async hasFocus(): Promise<boolean> {
    const answer = await this.ask('Runtime.evaluate', { expression: 'document.hasFocus()' })
    return (answer as { result?: { value?: unknown } } | undefined)?.result?.value === true
  }

  /** Whether this is the window's page, or a frame in it. */
  async holds(frame: string): Promise<boolean> {
    if (frame === this.#targetId) return true
    const answer = (await this.ask('Page.getFrameTree')) as { frameTree: Protocol.Page.FrameTree } | undefined
    const within = ({ frame: { id }, childFrames = [] }: Protocol.Page.FrameTree): boolean =>
      id === frame || childFrames.some(within)
    return answer !== undefined && within(answer.frameTree)
  }

  /** A page of ours is there, and nothing but a fault keeps it from answering. */
  get shouldAnswer(): boolean {
    return this.#end !== undefined && this.#started && !this.#dialogOpen
  }

  /** Resolves when the page has dealt with everything that came before, or has gone. */
  async answer(): Promise<void> {
    await this.ask('Runtime.evaluate', { expression: '0' })
  }

  /** The same, or until the time is up: then it is false. */
  async answers(milliseconds: number): Promise<boolean> {
    const late = new Promise<false>(done => setTimeout(done, milliseconds, false))
    return Promise.race([this.answer().then(() => true), late])
  }

  async #picture(): Promise<Uint8Array> {
    const answer = await this.ask('Page.captureScreenshot', { format: 'jpeg', quality: 80 })
    if (!answer) throw new Error('The page cannot be captured')
    return Buffer.from((answer as { data: string }).data, 'base64')
  }

  /** Shows the browser's developer tools for the page, or takes them away. */
  async toggleDevTools(): Promise<void> {
    await this.#session
    const { control } = await this.shell.engine(this.engineKind)
    const open = this.#devTools
    this.#devTools = undefined
    // Tools that the student closed by hand are gone, and asked for anew.
    if (open && (await control.send('Target.closeTarget', { targetId: open }).catch(() => undefined))) return
    const command = 'Target.openDevTools' as 'Target.attachToTarget'
    const tools = await control.send(command, { targetId: this.#targetId }).catch(() => undefined)
    this.#devTools = (tools as { targetId?: string } | undefined)?.targetId
  }

  async #start(): Promise<PageSession> {
    const { options, shell } = this
    const { background = 'none' } = options
    // The page itself cannot come first: what runs before its first line must be in place by then. Other accounts of
    // this computer can read the blank page's address, and ask for it: it tells nothing.
    const blank = shell.servePage(reply => {
      reply.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' })
      // The title can come from a link on any web site, and this page lies on our own origin.
      const title = escapeXml(options.title ?? shell.options.title)
      reply.end(
        `<title>${title}</title><link rel="icon" href="data:,"><body style="background: ${background}">`,
      )
    })
    const origin = {
      ours: pageOrigin,
      bare: `http://localhost:${shell.server.port}`,
      outside: `${pageOrigin}:${shell.server.port}`,
    }[options.page ?? 'ours']
    this.#blank = origin + blank.path
    this.events.once('closed', blank.remove)
    const [engine, session] = await this.#open()
    this.#listen(session)
    const placed = this.#place(session, engine)
    // A window that goes meanwhile fails below.
    placed.catch(() => {})
    const setUp: Promise<unknown>[] = [session.send('Page.enable'), session.send('Inspector.enable')]
    if (this.#end) {
      setUp.push(
        session.send('Emulation.setUserAgentOverride', { userAgent: shell.userAgent(engine) }),
        session.send('Performance.enable'),
        session.send('Page.addScriptToEvaluateOnNewDocument', {
          source: shell.startUpSource(this.#end.secret, options.name),
        }),
        runInFrames(session, shell.options.frameScript),
        shell.keptFiles.renew(session),
      )
    }
    await Promise.all(setUp)
    await this.#sendOn(session, options.address)
    await placed
    this.#started = true
    this.hasOpened = true
    return session
  }

  /** Opens the blank page in the first browser that lets us at it. */
  async #open(): Promise<[BrowserProcess, PageSession]> {
    const { engineKind, shell } = this
    const engine = await shell.engine(engineKind)
    const targetId = await engine.openWindow(this.#blank)
    this.#targetId = targetId
    const watch = (target: Protocol.Target.TargetDestroyedEvent) => {
      if (target.targetId === targetId) this.ended()
    }
    engine.control.on('Target.targetDestroyed', watch)
    this.events.once('closed', () => engine.control.off('Target.targetDestroyed', watch))
    try {
      const session = await engine.sessionOf(targetId)
      shell.browsers.worked(engine)
      return [engine, session]
    } catch (error) {
      if (!(error instanceof BrowserForbiddenError)) throw error
      engine.control.off('Target.targetDestroyed', watch)
      if (!shell.passOver(engineKind, engine)) throw error
      return this.#open()
    }
  }

  async #place(session: PageSession, engine: BrowserProcess): Promise<void> {
    const { maximised = false, over, size } = this.options
    const [width, height] = size
    const [{ windowId }, middle, area] = await Promise.all([
      session.send('Browser.getWindowForTarget'),
      over?.middle(width, height),
      typeof maximised === 'function' ? workArea(session) : undefined,
    ])
    this.#windowId = windowId
    const bounds = { width, height: height + engine.frameHeight, ...middle }
    await session.send('Browser.setWindowBounds', { windowId, bounds })
    if (typeof maximised === 'function' ? maximised(area!) : maximised)
      await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'maximized' } })
    else this.events.once('loaded', () => void this.#fit(session, engine.frameHeight))
  }

  #listen(session: PageSession): void {
    session.on('Page.javascriptDialogOpening', async ({ type }) => {
      this.#dialogOpen = true
      if (type !== 'beforeunload') return
      if (this.#led) {
        await session.send('Page.handleJavaScriptDialog', { accept: false }).catch(() => {})
        this.#handOver(this.#led)
        return
      }
      const closing = !this.#reloading && (await this.#reason()) === 'close'
      const accept = this.#reloading ? this.options.mayClose?.('reload') !== false : !closing
      await session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {})
      if (closing) await this.close()
    })
    // Of what such a page does, our own page does not know.
    const hearRequest = ({ frameId, url }: Protocol.Page.FrameRequestedNavigationEvent) => {
      // Outside pages go where they like.
      if (!this.#end || frameId !== this.#targetId || this.shell.isOurs(url)) return
      this.#led = url
      setTimeout(() => (this.#led = undefined), 1000)
    }
    session.on('Page.frameRequestedNavigation', hearRequest)
    session.on('sessionattached', (frame: PageSession) =>
      frame.on('Page.frameRequestedNavigation', hearRequest),
    )
    // Of a reload by the browser itself, by a key for instance, the page does not know. It comes before the question.
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === this.#targetId) this.#reloading = true
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === this.#targetId) this.#reloading = false
    })
    session.on('Page.javascriptDialogClosed', () => (this.#dialogOpen = false))
    // Without a touch by the student the browser would close the window unasked, also while pictures still load. An
    // outside page could go full screen with it, and look like one of ours.
    session.on('Page.domContentEventFired', () => {
      if (this.options.page === 'outside') return
      session.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {})
    })
    session.on('Page.loadEventFired', () => {
      if (this.#pageShown) this.events.emit('loaded')
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return
      // The next page is there, though it may load for long. Whoever closes it means to close it.
      this.#reloading = false
      this.#pageShown = !frame.unreachableUrl && frame.url !== this.#blank
      if (this.#pageShown) this.address = frame.url + (frame.urlFragment ?? '')
      if (frame.unreachableUrl) this.events.emit('loadFailed', frame.unreachableUrl)
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === this.#targetId && this.#pageShown) this.address = url
    })
    session.on('Inspector.targetCrashed', () => {
      this.#started = false
      if (!this.shell.endsPages) this.shell.events.emit('lost', this.options.name)
      this.events.emit('lost')
    })
    session.on('Inspector.targetReloadedAfterCrash', () => (this.#started = true))
  }

  #hear(message: WindowMessage): void {
    if (message[0] === 'send') this.shell.events.emit('message', this, message[1], message[2])
    else if (message[0] === 'global') this.shell.events.emit('global', this, message[1], message[2])
    else if (message[0] === 'close') void this.close()
    else if (message[0] === 'outside') this.#handOver(message[1])
    else if (message[0] === 'visible') void this.#changedVisibility(message[1])
    else if (message[0] === 'focused') this.#bringBoxes()
    else if (message[0] === 'resized') void this.#keepMinimum()
    else {
      if (message[1] === 'navigation') this.events.emit('navigating')
      if (this.#leaving) this.#leaving(message[1])
      else this.#remember(message[1])
    }
  }

  #handOver(address: string): void {
    this.#led = undefined
    this.shell.events.emit('outside', address)
  }

  /** Not every page that is left makes the browser ask: its word holds for a moment only. */
  #remember(reason: 'navigation' | 'close'): void {
    this.#lastReason = reason
    setTimeout(() => (this.#lastReason = undefined), 1000)
  }

  /** Why the page is being left. The page's word and the browser's question come on two ways, in any order. */
  #reason(): Promise<'navigation' | 'close'> {
    return new Promise(done => {
      const settle = (reason: 'navigation' | 'close') => {
        clearTimeout(timer)
        this.#leaving = undefined
        this.#lastReason = undefined
        done(reason)
      }
      const timer = setTimeout(settle, 2000, 'close')
      if (this.#lastReason) settle(this.#lastReason)
      else this.#leaving = settle
    })
  }

  /** Where a smaller window has to stand to be in the middle of this one. */
  async middle(width: number, height: number): Promise<{ left: number; top: number } | undefined> {
    const own = await this.#bounds()
    if (!own || own.windowState === 'minimized') return undefined
    return {
      left: Math.round(own.left! + (own.width! - width) / 2),
      top: Math.round(own.top! + (own.height! - height) / 2),
    }
  }

  /** A box stays in front of its owner until it is answered. */
  #bringBoxes(): void {
    for (const window of this.shell.windows) if (window.options.over === this) void window.show()
  }

  async #changedVisibility(visible: boolean): Promise<void> {
    if (!visible) this.#minimised = (await this.#bounds())?.windowState === 'minimized'
    else if (this.#minimised) {
      this.#minimised = false
      this.events.emit('restored')
    }
  }

  /** Gives the page the size that was asked for, now that the real frame is known. */
  async #fit(session: PageSession, expected: number): Promise<void> {
    const [width, height] = this.options.size
    const frame = await this.#frame(session)
    if (frame && (frame.width !== 0 || frame.height !== expected))
      await this.#setBounds({ width: width + frame.width, height: height + frame.height })
  }

  async #keepMinimum(): Promise<void> {
    const [width, height] = this.options.minimum ?? [0, 0]
    const bounds = await this.#bounds()
    if (bounds?.windowState !== 'normal') return
    const wanted = { width: Math.max(width, bounds.width!), height: Math.max(height, bounds.height!) }
    if (wanted.width !== bounds.width || wanted.height !== bounds.height) await this.#setBounds(wanted)
  }

  async #frame(session: PageSession): Promise<{ width: number; height: number } | undefined> {
    const expression = '({ width: outerWidth - innerWidth, height: outerHeight - innerHeight })'
    const answer = await session.send('Runtime.evaluate', { expression, returnByValue: true }).catch(() => {})
    return answer?.result.value
  }

  async #bounds() {
    const answer = await this.ask('Browser.getWindowBounds', { windowId: this.#windowId })
    return (answer as { bounds: Protocol.Browser.Bounds } | undefined)?.bounds
  }

  async #setBounds(bounds: object): Promise<void> {
    await this.ask('Browser.setWindowBounds', { windowId: this.#windowId, bounds })
  }

  /** Sends the page a command of the browser's own. A request to a window that is closing has nobody to fail to. */
  async ask(method: string, parameters: object = {}): Promise<unknown> {
    const session = await this.#session
    return session?.send(method as 'Page.navigate', parameters as never).catch(() => undefined)
  }

  /**
   * The window is gone, whoever closed it.
   * @param error what keeps it from opening, if it is still on its way
   */
  ended(error?: unknown): void {
    if (!this.open) return
    if (error && !this.hasOpened && !this.closing) this.shell.events.emit('notOpened', error)
    this.open = false
    this.closing = true
    // What the page sent last still counts: it may ask for another window.
    void Promise.resolve(this.#end?.close()).then(() => {
      this.shell.windows.delete(this)
      this.events.emit('closed')
      this.shell.events.emit('closed', this, this.shell.windows.size)
    })
  }
}

async function workArea(session: PageSession): Promise<{ width: number; height: number }> {
  const expression = '({ width: screen.availWidth, height: screen.availHeight })'
  for (let tries = 1; ; tries++) {
    try {
      const { result } = await session.send('Runtime.evaluate', { expression, returnByValue: true })
      return result.value
    } catch (error) {
      // On a busy computer the new page may have no document yet.
      if (tries === 100) throw error
      await pause(20)
    }
  }
}
