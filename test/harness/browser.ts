import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer, { type Browser, type ConsoleMessage } from 'puppeteer-core'
import { findBrowser } from '#platform/shell/find-browser'
import { startPageServer } from '#platform/shell/page-server'

export const dist = join(import.meta.dirname, '../../dist')

/** Origins that the relay forwards to; each running test adds its service. */
export const relayOrigins = new Set<string>()

export const withoutAnimations = '--force-prefers-reduced-motion'

/** Drawing without a graphics card, and a camera and a microphone that are always there. */
export const testSwitches = [
  '--use-gl=angle',
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  // What a graphics card does in no time takes a tenth of a second here for each stage.
  '--webgl-antialiasing-mode=none',
  // Pages are put together without WebGL: twice the frames for the same work.
  '--disable-gpu-compositing',
  // A test that takes the graphics away may be tried again.
  '--disable-gpu-process-crash-limit',
  '--disable-domain-blocking-for-3d-apis',
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  // Two pages on a machine without a network find each other only so.
  '--allow-loopback-in-peer-connection',
  // Animations without an end would keep a processor busy for every page.
  withoutAnimations,
]

/** What a page wrote, with the address that it is about, such as that of a failed request. */
export function consoleText(message: ConsoleMessage): string {
  return [message.text(), message.location().url].filter(Boolean).join(' ')
}

let started: Promise<TestBrowser> | undefined

/** One headless browser for all tests of a file, on the same origin as in the application. */
export function sharedBrowser(): Promise<Browser> {
  started ??= startTestBrowser()
  return started.then(({ browser }) => browser)
}

export interface TestBrowser {
  browser: Browser
  close(): Promise<void>
}

/** For whoever needs more than one. */
export async function startTestBrowser(): Promise<TestBrowser> {
  const executablePath = findBrowser()
  if (!executablePath) throw new Error('No browser found: install chromium or set TAVOMI_BROWSER')
  const pages = await startPageServer(dist, () => [...relayOrigins])
  const profile = mkdtempSync(join(tmpdir(), 'tavomi-test-'))
  const browser = await puppeteer.launch({
    executablePath,
    headless: true,
    userDataDir: profile,
    defaultViewport: null,
    // Tests have limits of their own, and a random hand may work for minutes.
    protocolTimeout: 0,
    args: [
      `--host-resolver-rules=MAP 127.0.0.1:80 127.0.0.1:${pages.port}`,
      '--window-size=1280,800',
      '--disable-quic',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--autoplay-policy=no-user-gesture-required',
      '--lang=zh-CN',
      ...testSwitches,
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
  })
  return {
    browser,
    async close() {
      await browser.close()
      await pages.close()
      rmSync(profile, { recursive: true, force: true, maxRetries: 3 })
    },
  }
}

export async function closeSharedBrowser(): Promise<void> {
  const running = await started
  started = undefined
  await running?.close()
}
