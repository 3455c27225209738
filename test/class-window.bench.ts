/*
 * Measures how long the class window takes to its first paint, as a ratio to an empty page in the
 * same kind of window. One app and one service serve the whole run; a round opens and closes the
 * window once for either page. Taking turns lets a slow spell of the machine hit both sides.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { areas } from '#service/areas'
import { startService } from '#service/core/service'
import { TestApp } from './harness/app'
import { dist } from './harness/browser'

/**
 * An odd number, so that the median is one of the measured times.
 */
const rounds = 7

/** From the button to the first thing that the child sees, beside an empty page in the same kind of window. */
export default async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const service = await startService({ folder, areas, pages: dist })
  const app = new TestApp(service.origin)
  await app.start()
  const main = await app.page('main')
  const { sessions, areas: controls } = service.control
  const token = sessions.start(controls.account.first.id)
  // A lesson would move the page to its own route.
  controls.lessons.set(controls.account.first.id, [])
  const ours: number[] = []
  const empty: number[] = []
  for (let round = 0; round < rounds; round++) {
    ours.push(await opening(app, main, `http://127.0.0.1/static/web/index.html?token=${token}#/rovik`))
    empty.push(await opening(app, main, 'http://127.0.0.1/test/pages/index.html'))
  }
  await app.remove()
  await service.close()
  rmSync(folder, { recursive: true, force: true })
  return [{ name: 'class window to its first paint', ratio: median(ours) / median(empty), limit: 2 }]
}

async function opening(app: TestApp, main: Page, address: string): Promise<number> {
  // `Date.now()` here and `timeOrigin` plus `startTime` in the new window both count milliseconds
  // since 1970, so the times of two windows can be subtracted.
  const sent = await main.evaluate(local => {
    tavomiDesktop!.send('open_scratch', 'local', '', local)
    return Date.now()
  }, address)
  const page = await app.page('class')
  // The window starts with a blank page, which paints nothing.
  const paint = await page.waitForFunction(() => {
    const [entry] = performance.getEntriesByName('first-contentful-paint')
    return entry && performance.timeOrigin + entry.startTime
  })
  const painted = (await paint.jsonValue()) as number
  // The window may be gone before the call can answer; that rejection is expected and dropped.
  await page
    .evaluate(() => {
      tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: true })
      tavomiDesktop!.closeWindow()
    })
    .catch(() => {})
  await app.windows('main')
  return painted - sent
}

function median(times: number[]): number {
  // Sorts a copy. Of 7 times it takes index 3, the fourth smallest.
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!
}
