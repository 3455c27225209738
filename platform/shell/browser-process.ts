import { type ChildProcess, spawn } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Protocol } from 'puppeteer-core'
import { clearAway } from '#platform/disk/held-files'
import type { BrowserControl, PageSession } from './browser-control'

export interface BrowserOptions {
  executable: string
  /** Profile folder; each process has its own. */
  profile: string
  headless: boolean
  switches: string[]
  /** The first version that our pages run in. */
  oldest: number
}

const always = [
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  // A hung page has a box of our own.
  '--disable-hang-monitor',
  '--test-type',
  '--password-store=basic',
  '--lang=zh-CN',
]

const unwanted = [
  // Scripts that it loads in the background are compiled anew at each start, in place of what the browser has kept.
  'BackgroundResourceFetch',
  // Windows without a display have an address bar, whose suggestions take more than a second of the processor each.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
]

/** With the last two, pages of the school's site reach the page server on this computer. */
const permissions = ['camera', 'microphone', 'clipboard-write', 'local-network-access', 'loopback-network']

function identity({ profile }: BrowserOptions): string[] {
  return [
    `--user-data-dir=${profile}`,
    // Run with administrator's rights on Windows, it would start itself anew without them, and without our pipes.
    '--do-not-de-elevate',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ]
}

/** What a browser offers on its own has no place in an application for children: passwords, addresses, translations. */
const offers = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  // Its notice of a download would lie over our own.
  download_bubble: { partial_view_enabled: false },
  // Addresses of pages can carry a login token.
  history: { saving_disabled: true },
  // The place of each window, under an address that never comes again.
  browser: { app_window_placement: {} },
}

/** Before the start, since the browser reads its preferences then and writes them at its end. */
function takeOffersBack(profile: string): void {
  const file = join(profile, 'Default/Preferences')
  let preferences: Record<string, object> = {}
  try {
    preferences = JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    // The first start, or a broken file, which the browser would throw away.
  }
  for (const [name, value] of Object.entries(offers))
    Object.assign(preferences, {
      [name]: typeof value === 'object' ? { ...preferences[name], ...value } : value,
    })
  try {
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, JSON.stringify(preferences))
  } catch {
    // Held by something, or no space left: the browser starts with what it has.
  }
}

/** What the browser writes down of addresses all the same. They can carry a login token. */
async function forgetAddresses(profile: string): Promise<void> {
  const names = [
    ...['Sessions', 'Sessions_Encrypted'],
    ...['Favicons', 'Favicons-journal', 'History', 'History-journal'],
  ]
  await Promise.all(names.map(name => clearAway(join(profile, 'Default', name))))
}

/** Milliseconds in which a browser that starts itself anew gets ready to be started by us. */
const renewal = 10_000

function run(options: BrowserOptions): ChildProcess {
  const args = [
    ...always,
    `--disable-features=${unwanted}`,
    ...options.switches,
    ...(options.headless ? ['--headless=new', '--hide-scrollbars', '--mute-audio'] : []),
    ...identity(options),
    '--remote-debugging-pipe',
  ]
  return spawn(options.executable, args, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    // An interrupt from the keyboard is for us alone: we end the browser.
    detached: process.platform !== 'win32',
  })
}

/** The program is there, but does not come up as our engine. */
export class BrowserStartError extends Error {}

/** A rule of the computer keeps us from driving this browser, which works well alone. */
export class BrowserForbiddenError extends BrowserStartError {}

/** Our pages need a newer one. */
export class BrowserOutdatedError extends BrowserStartError {}

/** A browser of the student's machine as the engine of our windows: no tabs, no address bar, a profile of our own. */
export class BrowserProcess {
  private constructor(
    readonly program: ChildProcess,
    /** Talks to the browser as a whole, above its windows. */
    readonly control: BrowserControl,
    readonly userAgent: string,
    readonly options: BrowserOptions,
  ) {}

  static async start(options: BrowserOptions): Promise<BrowserProcess> {
    takeOffersBack(options.profile)
    await forgetAddresses(options.profile)
    const end = performance.now() + renewal
    for (;;) {
      const program = run(options)
      const exit = new Promise<number | null>(done => program.once('exit', done))
      try {
        return await BrowserProcess.#connect(program, options)
      } catch (error) {
        if (error instanceof BrowserOutdatedError) throw error
        // Its pipes close a moment before it has ended.
        const code = await Promise.race([exit, pause(1000)])
        program.kill()
        const { message } = error as Error
        if (code !== 0) throw new BrowserStartError(message, { cause: error })
        // After an update of its own it starts itself anew, without the pipes by which we talk to it, and ends well. So
        // does one that may not be driven, each time.
        if (performance.now() > end) throw new BrowserForbiddenError(message, { cause: error })
      }
      await pause(500)
    }
  }

  static async #connect(program: ChildProcess, options: BrowserOptions): Promise<BrowserProcess> {
    const ended = new Promise<never>((_, fail) => {
      program.once('error', fail)
      program.once('exit', code => fail(new Error(`The browser ended with ${code}`)))
    })
    // Loaded while the browser starts.
    const { controlOf } = await Promise.race([ended, import('./browser-control')])
    const control = controlOf(program)
    const answers = [
      control.send('Browser.getVersion'),
      control.send('Target.setDiscoverTargets', { discover: true }),
    ] as const
    const [{ userAgent }] = await Promise.race([ended, Promise.all(answers)])
    const browser = new BrowserProcess(program, control, userAgent, options)
    if (Number(/Chrome\/(\d+)/.exec(userAgent)?.[1]) < options.oldest) {
      // The next one gets its profile.
      await browser.close()
      throw new BrowserOutdatedError(`The browser is too old: ${userAgent}`)
    }
    return browser
  }

  /**
   * What a window usually needs beyond its page. Only a first guess, since measuring it would delay the page; windows
   * without a display have the bar of a normal browser.
   */
  get frameHeight(): number {
    return this.options.headless ? 87 : 56
  }

  /** Opens a window on a blank page whose address no other window has, and answers the page's id. */
  openWindow(blank: string): Promise<string> {
    const opened = this.#pageAt(blank)
    if (this.options.headless)
      this.control.send('Target.createTarget', { url: blank, newWindow: true }).catch(() => {})
    else {
      // Run a second time, the browser hands the address to its running process and ends.
      const args = [...identity(this.options), '--test-type', `--app=${blank}`]
      const second = spawn(this.options.executable, args, { stdio: 'ignore' })
      second.unref()
      // One that comes too late would be a browser of its own on our profile, in the way of the next start.
      const end = () => second.kill()
      this.program.once('exit', end)
      second.once('exit', () => this.program.off('exit', end))
      opened.catch(end)
      // While the browser is being updated, for instance.
      return Promise.race([opened, new Promise<never>((_, fail) => second.once('error', fail))])
    }
    return opened
  }

  #pageAt(address: string): Promise<string> {
    return new Promise((done, fail) => {
      const events = ['Target.targetCreated', 'Target.targetInfoChanged'] as const
      const look = ({ targetInfo }: Protocol.Target.TargetCreatedEvent) => {
        if (targetInfo.url === address) settle(done, targetInfo.targetId)
      }
      const settle = <Result>(answer: (result: Result) => void, result: Result) => {
        clearTimeout(timer)
        for (const event of events) this.control.off(event, look)
        answer(result)
      }
      const timer = setTimeout(settle, 120_000, fail, new Error('The window did not open'))
      for (const event of events) this.control.on(event, look)
    })
  }

  async sessionOf(targetId: string): Promise<PageSession> {
    try {
      return await this.control.createSession({ targetId } as Protocol.Target.TargetInfo)
    } catch (error) {
      const { message } = error as Error
      throw message.endsWith('Not allowed') ? new BrowserForbiddenError(message, { cause: error }) : error
    }
  }

  /** Lets pages of these origins do what an application may do, without asking the student each time. */
  async trust(origins: string[]): Promise<void> {
    const grants = origins.flatMap(origin =>
      permissions.map(name =>
        this.control
          .send('Browser.setPermission', { permission: { name }, setting: 'granted', origin })
          // Each browser knows its own list.
          .catch(() => {}),
      ),
    )
    await Promise.all(grants)
  }

  /** A browser that does not end when it is told to is ended from outside. */
  async close(): Promise<void> {
    const { program } = this
    const ended = new Promise(done => program.once('exit', done))
    const timer = setTimeout(() => program.kill('SIGKILL'), 3000)
    await this.control.send('Browser.close').catch(() => {})
    if (program.exitCode === null && program.signalCode === null) await ended
    clearTimeout(timer)
    await forgetAddresses(this.options.profile)
  }
}
