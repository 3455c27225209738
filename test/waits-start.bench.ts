import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer from 'puppeteer-core'
import { findBrowser } from '#platform/shell/find-browser'
import { TestApp } from './harness/app'
import { testSwitches } from './harness/browser'
import { moment, painted, ratios } from './harness/waits'

const rounds = 7

const figures = [
  ['npm start to the sign-in form', 'a browser with an empty page', 2.4],
  ['npm start to the first paint', 'a browser with an empty page', 2],
] as const

/** How long the application takes to start. */
export default () =>
  ratios(figures, async note => {
    const profile = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
    const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
    const app = new TestApp(`http://127.0.0.1:${await freePort()}`, {
      program: join(import.meta.dirname, '../scripts/start.js'),
      environment: { TAVOMI_SERVICE_FOLDER: folder },
      errorsExpected: true,
    })
    for (let round = 0; round <= rounds; round++) {
      const empty = await emptyBrowser(profile)
      const start = Date.now()
      await app.start()
      const page = await app.page('main')
      const form = await moment(page, () => {
        const line = document.querySelector('input[placeholder="请输入账号"]')
        const { x, y } = line?.getBoundingClientRect() ?? new DOMRect()
        return line !== null && document.elementFromPoint(x + 9, y + 9) === line && Date.now()
      })
      const paint = await moment(page, painted)
      await app.quit()
      // The first start makes the profiles.
      if (!round) continue
      note('a browser with an empty page', empty)
      note('npm start to the sign-in form', form - start)
      note('npm start to the first paint', paint - start)
    }
    await app.remove()
    for (const made of [profile, folder]) rmSync(made, { recursive: true, force: true, maxRetries: 5 })
  })

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await new Promise(done => server.once('listening', done))
  const { port } = server.address() as { port: number }
  await new Promise(done => server.close(done))
  return port
}

async function emptyBrowser(profile: string): Promise<number> {
  const start = Date.now()
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    userDataDir: profile,
    pipe: true,
    args: [...testSwitches, '--no-sandbox', 'data:text/html,<body style="background: teal">'],
  })
  const [page] = await browser.pages()
  const paint = await moment(page!, () => {
    const [entry] = performance.getEntriesByName('first-paint')
    return entry && performance.timeOrigin + entry.startTime
  })
  await browser.close()
  return paint - start
}
