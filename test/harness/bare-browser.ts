import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer, { type Browser } from 'puppeteer-core'
import { findBrowser } from '#platform/shell/find-browser'
import { testSwitches } from './browser'
import { moment } from './waits'

/** Starts a browser with an empty page, and takes the time. */
export async function emptyBrowser(): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  try {
    // The first start makes the profile.
    await startBrowser(profile)
    return await startBrowser(profile)
  } finally {
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function startBrowser(profile: string): Promise<number> {
  const start = Date.now()
  const browser = await bareBrowser(profile)
  const [page] = await browser.pages()
  const paint = await moment(page!, paintedAtAll)
  await browser.close()
  return paint - start
}

const emptyPage = 'data:text/html,<body style="background: teal">'

function bareBrowser(profile?: string): Promise<Browser> {
  return puppeteer.launch({
    executablePath: findBrowser(),
    userDataDir: profile,
    pipe: true,
    args: [...testSwitches, '--no-sandbox', emptyPage],
  })
}

const paintedAtAll = () => {
  const [entry] = performance.getEntriesByName('first-paint')
  return entry && performance.timeOrigin + entry.startTime
}

/**
 * A browser beside the application, to open empty windows in: what makes our own windows faster leaves these as they
 * are.
 */
export async function browserAside() {
  const browser = await bareBrowser()
  const control = await browser.target().createCDPSession()
  return {
    /** Opens an empty window, and takes the time. */
    async emptyWindow(): Promise<number> {
      const before = browser.targets()
      const start = Date.now()
      await control.send('Target.createTarget', { url: emptyPage, newWindow: true })
      const opened = await browser.waitForTarget(
        target => target.type() === 'page' && !before.includes(target),
      )
      const page = (await opened.page())!
      const time = (await moment(page, paintedAtAll)) - start
      await page.close()
      // Its end must not slow down what is measured next.
      await new Promise(done => setTimeout(done, 500))
      return time
    },
    close: () => browser.close(),
  }
}
