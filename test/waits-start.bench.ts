/*
 * Measures a start of the application from its script up to the first paint and up to a sign-in
 * form that can be reached. Each pass times an empty browser first, then starts the application,
 * reads both moments from its main page and quits it, so that the next pass begins with a new
 * start. All passes share one service folder, which goes at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { TestApp } from './harness/app'
import { emptyBrowser } from './harness/bare-browser'
import { freePort } from './harness/free-port'
import { moment, painted, ratios } from './harness/waits'

const figures = [
  ['npm start to the sign-in form', 'a browser with an empty page', 2.4, 1000],
  ['npm start to the first paint', 'a browser with an empty page', 2],
] as const

/** How long the application takes to start. */
export default async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const app = new TestApp(`http://127.0.0.1:${await freePort()}`, {
    program: join(import.meta.dirname, '../scripts/start.js'),
    environment: { TAVOMI_SERVICE_FOLDER: folder },
    errorsExpected: true,
  })
  try {
    return await ratios(figures, async note => {
      note('a browser with an empty page', await emptyBrowser())
      const start = Date.now()
      await app.start()
      const page = await app.page('main')
      const form = await moment(page, () => {
        const line = document.querySelector('input[placeholder="请输入账号"]')
        // Without the input the rectangle is all zeros, and the null check below keeps the wait
        // going. With it, the point 9 pixels in from its corner must hit the input, not something
        // that covers it.
        const { x, y } = line?.getBoundingClientRect() ?? new DOMRect()
        return line !== null && document.elementFromPoint(x + 9, y + 9) === line && Date.now()
      })
      note('npm start to the sign-in form', form - start)
      note('npm start to the first paint', (await moment(page, painted)) - start)
      await app.quit()
    })
  } finally {
    // The application goes before the folder it was given.
    await app.remove()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}
