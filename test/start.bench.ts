/*
 * Measures how long the application takes to its first paint, as a multiple of what a bare browser
 * needs on the same computer. Both sides take the time just before the launch and subtract it from
 * what firstPaint reports.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer, { type Page } from 'puppeteer-core'
import { findBrowser } from '#platform/shell/find-browser'
import { areas } from '#service/areas'
import { startService } from '#service/core/service'
import { TestApp } from './harness/app'
import { dist, testSwitches } from './harness/browser'

/**
 * The entry is missing until something is painted, so the wait goes on. timeOrigin plus startTime
 * is a time since the epoch, comparable with Date.now() in this process.
 */
async function firstPaint(page: Page): Promise<number> {
  const time = await page.waitForFunction(() => {
    const paint = performance.getEntriesByName('first-paint')[0]
    return paint && performance.timeOrigin + paint.startTime
  })
  return (await time.jsonValue()) as number
}

async function applicationStart(service: string): Promise<number> {
  const app = new TestApp(service, { errorsExpected: true })
  const start = Date.now()
  await app.start()
  const time = (await firstPaint(await app.page('main'))) - start
  await app.remove()
  return time
}

async function emptyPage(): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const start = Date.now()
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    userDataDir: profile,
    pipe: true,
    args: [...testSwitches, '--no-sandbox', 'data:text/html,<body style="background: teal">'],
  })
  const [page] = await browser.pages()
  const time = (await firstPaint(page!)) - start
  await browser.close()
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
  return time
}

/**
 * Sorts a copy; five values give the third, an even count the upper of the middle two.
 */
function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}

/** From the start of the main process to the first paint of the main window, beside a browser with an empty page. */
export default async function start() {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  const service = await startService({ folder, areas, pages: dist })
  const ours: number[] = []
  const empty: number[] = []
  // The two kinds alternate, so a slow spell of the computer touches both.
  for (let round = 0; round < 5; round++) {
    empty.push(await emptyPage())
    ours.push(await applicationStart(service.origin))
  }
  await service.close()
  rmSync(folder, { recursive: true, force: true })
  return [
    { name: 'Start to the first paint of the main window', ratio: median(ours) / median(empty), limit: 2 },
  ]
}
