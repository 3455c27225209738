import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Frame, type Page } from 'puppeteer-core'
import { afterAll, test as base, expect } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { areas } from '#service/areas'
import { type Service, startService } from '#service/core/service'
import { type AppOptions, patience, TestApp } from './app'
import { closeSharedBrowser, consoleText, dist, relayOrigins, sharedBrowser } from './browser'
import { skipDeviceChecks } from './device-checks'
import { noteLook } from './hard-to-use'
import { hurryVoices } from './hurry'

export { expect }

/** The library itself looks at every frame, and so keeps each page that it waits for drawing. */
const { waitForFunction } = Frame.prototype
Frame.prototype.waitForFunction = function (look, options, ...values) {
  return waitForFunction.call(this, look as string, { polling: 50, ...options }, ...values) as never
}

export interface OpenOptions {
  /** Size of the page's screen; the page itself is 1280 x 800 unless `size` says otherwise. */
  screen?: [number, number]
  size?: [number, number]
  /** Runs before the page's own scripts. */
  before?: (page: Page) => Promise<unknown>
  /** The test means to cause errors in the console. */
  errorsExpected?: boolean
}

interface Fixtures {
  /** A local service of the test's own, with an empty folder. */
  service: Service
  /** Opens a built page by its path in `dist/`, with query and hash, beside the test's service. */
  open(path: string, options?: OpenOptions): Promise<Page>
  /** Starts the real application without a display, beside the test's service and with a user-data folder of its own. */
  startApp(options?: AppOptions): Promise<TestApp>
  /** The application as a plain start opens it. */
  app: TestApp
}

/** `test('…', async ({ service, open }) => …)`: unanswered console errors fail it, and a failure leaves a picture. */
export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the pattern
  service: async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
    const service = await startService({ folder, areas, pages: dist })
    relayOrigins.add(service.origin)
    await use(service)
    relayOrigins.delete(service.origin)
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  },
  open: async ({ service, task }, use) => {
    const browser = await sharedBrowser()
    const pages: Page[] = []
    const errors: string[] = []
    await use(async (path, { screen, size = [1280, 800], before, errorsExpected } = {}) => {
      const page = await browser.newPage()
      pages.push(page)
      page.setDefaultTimeout(patience)
      await page.setViewport({ width: size[0], height: size[1] })
      if (screen) {
        const session = await page.createCDPSession()
        await session.send('Emulation.setDeviceMetricsOverride', {
          width: size[0],
          height: size[1],
          deviceScaleFactor: 1,
          mobile: false,
          screenWidth: screen[0],
          screenHeight: screen[1],
        })
      }
      page.on('console', message => {
        if (message.type() === 'error' && !errorsExpected) errors.push(consoleText(message))
      })
      page.on('pageerror', error => {
        if (!errorsExpected) errors.push(String((error as Error).stack ?? error))
      })
      await page.evaluateOnNewDocument(settings => {
        // The school's web site names its services itself and has no relay.
        if (location.port) return
        Object.assign(globalThis, { tavomiDeployment: settings, tavomiRelay: true })
      }, deploymentAt(service.origin))
      await page.evaluateOnNewDocument(skipDeviceChecks)
      await hurryVoices(page)
      await before?.(page)
      await page.goto(`http://127.0.0.1/${path}`, { waitUntil: 'load' })
      return page
    })
    if (task.result?.state === 'fail')
      await Promise.all(pages.map((page, index) => picture(page, `${task.name}-${index}`)))
    await Promise.all(pages.map(page => page.close().catch(() => {})))
    expectNone(errors, task)
  },
  startApp: async ({ service, task }, use) => {
    const apps: TestApp[] = []
    await use(async options => {
      const app = new TestApp(service.origin, options)
      apps.push(app)
      await app.start()
      return app
    })
    for (const app of apps) {
      if (task.result?.state === 'fail') {
        for (const [name, page] of await app.pages()) await picture(page, `${task.name}-${name}`)
        const asked = service.control.requests.slice(-12).map(({ method, path }) => `${method} ${path}`)
        console.error(`The application wrote:\n${app.output}\nIts last requests:\n${asked.join('\n')}`)
      }
      await app.remove()
    }
    // Only now: a failure would leave the other applications running.
    expectNone(
      apps.flatMap(app => app.errors),
      task,
    )
  },
  app: async ({ startApp }, use) => use(await startApp()),
})

/** What has failed already is only told more: an error here would keep its service for the second try. */
function expectNone(errors: string[], { result }: { result?: { state: string } }): void {
  if (result?.state !== 'fail') expect(errors, 'errors in the console').toEqual([])
  else if (errors.length) console.error(`Errors in the console:\n${errors.join('\n')}`)
}

afterAll(closeSharedBrowser)

/** Saves a picture of the page under `test/pictures/`. */
export async function picture(page: Page, name: string): Promise<void> {
  await noteLook(page)
  const folder = join(import.meta.dirname, '../pictures')
  mkdirSync(folder, { recursive: true })
  const path = join(folder, `${name.replaceAll(/[^\p{L}\p{N}-]+/gu, '-').slice(0, 80)}.png`)
  await page.screenshot({ path: path as `${string}.png` }).catch(() => {})
}
