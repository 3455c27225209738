import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import puppeteer, { type Browser, type Page, type Target } from 'puppeteer-core'
import { consoleText, dist, testSwitches } from './browser'
import { skipDeviceChecks } from './device-checks'
import { hurryVoices } from './hurry'

export interface AppOptions {
  /** What starts it, in place of the built main process: a script, or a program of its own. */
  program?: string
  /** Address or other arguments of the start. */
  argument?: string | string[]
  /** Files of the user-data folder, by path, as JSON. */
  files?: Record<string, unknown>
  environment?: Record<string, string>
  /** Size of the screen; 1920 x 1080 unless told otherwise. */
  screen?: [width: number, height: number]
  /** The test means to cause errors in the console. */
  errorsExpected?: boolean
  /** The device checks of portal and class open by themselves, as they do at the first time. */
  newComputer?: boolean
  /** The page's voice takes its time. */
  ownPace?: boolean
  /** Switches of the browser; otherwise those of all tests. */
  switches?: readonly string[]
}

/** Milliseconds that a test waits for anything: many run side by side. */
export const patience = 60_000

/**
 * The application as a student runs it, but for this:
 * - its windows show nowhere, so the browser has another frame, and is never left for another window;
 * - the debugger attaches itself to pages, frames and workers, which wakes what would sleep (`BarePage` does not);
 * - the browser's switches: drawing without a graphics card, made-up camera and microphone, no animations;
 * - voices speak three times as fast, and the device checks count as done (`ownPace`, `newComputer`);
 * - the service runs in the test's process, and answers at once.
 */
export class TestApp {
  /** The user-data folder. */
  readonly folder = mkdtempSync(join(tmpdir(), 'tavomi-app-'))
  /** Errors in the consoles of its pages. */
  readonly errors: string[] = []
  /** Everything that the main process wrote. */
  output = ''
  readonly #browsers = new Map<string, Browser>()
  readonly #names = new WeakMap<Target, string>()
  #process: ChildProcess | undefined
  #ended = Promise.resolve()

  constructor(
    readonly service: string,
    readonly options: AppOptions = {},
  ) {
    for (const [path, content] of Object.entries(options.files ?? {})) {
      mkdirSync(dirname(join(this.folder, path)), { recursive: true })
      writeFileSync(join(this.folder, path), JSON.stringify(content))
    }
  }

  async start(argument = this.options.argument): Promise<void> {
    const child = this.#run(argument)
    this.#process = child
    // The streams stay open as long as the application runs, also when it has started itself again.
    this.#ended = new Promise(done => child.on('close', () => done()))
  }

  /** Starts it a second time beside the running one. Resolves when that start has handed over and ended. */
  async startAgain(argument?: string | string[]): Promise<void> {
    const child = this.#run(argument)
    await new Promise(done => child.on('close', done))
  }

  /** The page of the window that was opened under this name, such as "main", "class" or "box". */
  async page(name: string): Promise<Page> {
    return waitFor(
      `the window "${name}"`,
      async () => (await this.pages()).findLast(([own]) => own === name)?.[1],
    )
  }

  /** Every window that has its page, with its name, oldest first. */
  async pages(): Promise<[name: string, page: Page][]> {
    const found: [string, Page][] = []
    for (const profile of ['browser', 'browser-outside']) {
      const browser = await this.#browser(profile)
      for (const target of browser?.targets() ?? []) {
        if (target.type() !== 'page') continue
        const page = await target.page().catch(() => null)
        const name = page && (await this.#nameOf(target, page, profile).catch(unlessClosed))
        if (name) found.push([name, page])
      }
    }
    return found
  }

  /** Waits until these windows are open and no others. */
  async windows(...names: string[]): Promise<void> {
    const wanted = names.toSorted().join()
    let open = ''
    await waitFor(
      () => `the windows ${wanted || 'to close'}; open: ${open}`,
      async () =>
        (open = (await this.pages())
          .map(([name]) => name)
          .toSorted()
          .join()) === wanted,
    )
  }

  /** Resolves when the application has ended. */
  async ended(): Promise<void> {
    await this.#ended
  }

  async quit(signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
    if (this.#process?.exitCode === null) {
      this.#process.kill(signal)
      return this.#ended
    }
    // An application that started itself again is another process, perhaps still starting: without its browser it ends.
    let ended = false
    void this.#ended.then(() => (ended = true))
    await waitFor('the end of the application', async () => {
      await (await this.#browser('browser'))?.close().catch(() => {})
      return ended
    })
  }

  /** Ends it and starts it again with the same user-data folder. */
  async restart(argument?: string): Promise<void> {
    await this.quit()
    await this.start(argument)
  }

  async remove(): Promise<void> {
    await this.quit()
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 })
  }

  #run(argument: string | string[] = []): ChildProcess {
    const [width, height] = this.options.screen ?? [1920, 1080]
    const program = this.options.program ?? join(dist, 'main/main.js')
    const [command, ...script] = program.endsWith('.js') ? [process.execPath, program] : [program]
    const child = spawn(command!, [...script, '--headless', ...[argument].flat()], {
      env: {
        ...process.env,
        TAVOMI_FOLDER: this.folder,
        TAVOMI_SERVICE: this.service,
        TAVOMI_BROWSER_SWITCHES: [
          '--remote-debugging-port=0',
          `--screen-info={${width}x${height}}`,
          ...(this.options.switches ?? testSwitches),
        ].join(' '),
        XDG_DATA_HOME: join(this.folder, 'data'),
        ...this.options.environment,
      },
    })
    for (const stream of [child.stdout, child.stderr]) stream.on('data', data => (this.output += data))
    return child
  }

  async #browser(profile: string): Promise<Browser | undefined> {
    const running = this.#browsers.get(profile)
    if (running?.connected) return running
    const file = join(this.folder, profile, 'DevToolsActivePort')
    if (!existsSync(file)) return undefined
    const [port, path] = readFileSync(file, 'utf8').split('\n')
    const browser = await puppeteer
      .connect({ browserWSEndpoint: `ws://127.0.0.1:${port}${path}`, defaultViewport: null })
      // Left behind by a browser that has ended.
      .catch(() => undefined)
    if (browser) this.#browsers.set(profile, browser)
    return browser
  }

  async #nameOf(target: Target, page: Page, profile: string): Promise<string | undefined> {
    const known = this.#names.get(target)
    if (known) return known
    if (profile === 'browser-outside')
      return page.url() === 'about:blank' || page.url().includes('/shell/') ? undefined : 'lookup'
    const name = page.url().startsWith('http://localhost:')
      ? 'box'
      : await page.evaluate(() => globalThis.tavomiDesktop?.facts.windowName).catch(() => undefined)
    if (!name) return undefined
    this.#names.set(target, name)
    if (!this.options.newComputer) {
      await page.evaluateOnNewDocument(skipDeviceChecks)
      await page.evaluate(skipDeviceChecks).catch(() => {})
    }
    if (!this.options.ownPace) await hurryVoices(page)
    page.setDefaultTimeout(patience)
    page.on('console', message => {
      if (message.type() === 'error' && !this.options.errorsExpected) this.errors.push(consoleText(message))
    })
    page.on('pageerror', error => {
      if (!this.options.errorsExpected) this.errors.push(String((error as Error).stack ?? error))
    })
    return name
  }
}

/** A window may close while somebody looks at it, or before it has told that it was asked to. */
export function unlessClosed(error: Error): void {
  if (error.name !== 'TargetCloseError') throw error
}

/** The window's own close button. */
export async function pressClose(page: Page): Promise<void> {
  const frame = await page.createCDPSession()
  await frame.send('Page.close').catch(() => {})
}

/** By the page itself: a class window with open work refuses a reload by the browser. */
export async function reload(page: Page, waitUntil: 'load' | 'domcontentloaded' = 'load'): Promise<void> {
  await Promise.all([page.waitForNavigation({ waitUntil }), page.evaluate(() => location.reload())])
}

/** From now on the page's downloads go into this folder. */
export async function downloadInto(page: Page, folder: string): Promise<void> {
  const browser = await page.createCDPSession()
  await browser.send('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath: folder })
}

/** Asks again and again until there is an answer that counts. */
export async function waitFor<Value>(
  what: string | (() => string),
  look: () => Promise<Value> | Value,
): Promise<NonNullable<Value>> {
  const end = Date.now() + patience
  while (Date.now() < end) {
    const value = await look()
    if (value) return value
    await new Promise(done => setTimeout(done, 50))
  }
  throw new Error(`Waited in vain for ${typeof what === 'string' ? what : what()}`)
}
