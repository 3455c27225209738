/*
 * Plays the start script with a lesson that is booked for whoever starts it. The first test runs
 * once for each kind of lesson: it reads the account from the program's output, signs in, goes
 * through the lesson and then asks for another one. The second starts the program beside a service
 * that runs already and checks that looking for that service again books nothing more.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { pressClose, waitFor } from '#test/harness/app'
import { freePort } from '#test/harness/free-port'
import { click, enterLesson, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { begin, handIn, takesPart } from '#test/harness/whole-lesson'

/** How the child takes part in each kind of lesson. */
const kinds: Record<string, { window: string; takesPart(page: Page): Promise<void> }> = {
  blocks: { window: 'class', takesPart: takesPart.blocks },
  python: {
    window: 'python',
    async takesPart(page) {
      // The files come in this order. Waiting for the tab of each one keeps the next hand-in from
      // going to the file before it.
      for (const file of ['hello.py', 'maze.py', 'guess.py']) {
        await page.waitForSelector(`.tabs .shown[title="${file}"]`)
        await click(page, '提交')
        await click(page, '继续上课', 'button:enabled')
      }
    },
  },
  robot: { window: 'class', takesPart: handIn },
  second: { window: 'class', takesPart: takesPart.second },
}

test.concurrent.for(Object.entries(kinds))(
  'whoever starts the application can sit in a lesson: %s',
  { timeout: 400_000 },
  async ([kind, { window, takesPart }], { startApp, service }) => {
    // These tests run at the same time, so each gets a port and a folder of its own for its
    // service.
    const app = await startApp({
      program: 'scripts/start.js',
      argument: ['--lesson', kind],
      screen: [1280, 800],
      environment: {
        TAVOMI_SERVICE: `http://127.0.0.1:${await freePort()}`,
        TAVOMI_SERVICE_FOLDER: mkdtempSync(join(tmpdir(), 'tavomi-service-')),
        TAVOMI_SERVICE_PACE: '30',
      },
    })
    const main = await app.page('main')
    // Gives null until the line is printed. From `学生账号：123，密码：456` it takes 123 and 456, and the
    // destructuring below skips the whole match in front of them.
    const account = () => /学生账号：(\d+)，密码：(\d+)/.exec(app.output)
    const [, mobile, password] = await waitFor('the account', account)
    await signIn(main, service, { mobile: mobile!, password: password! })
    await enterLesson(main)
    const page = await app.page(window)
    await begin(page)
    await takesPart(page)
    await sees(page, '这节课已经结束')
    await picture(page, `lesson-over-${kind}`)

    // After it there is room for other things, until the next one is booked.
    await pressClose(page)
    await click(page, '不保存')
    const home = await app.page('main')
    await sees(home, '图形编程')
    await app.startAgain('--lesson')
    // Windows that show nowhere are never left, so this one does not notice that it comes to the front.
    await home.evaluate(() => dispatchEvent(new Event('focus')))
    await sees(home, '开课提醒')
  },
)

test.concurrent('beside a service that runs already, the lesson is booked once', async ({
  startApp,
  service,
}) => {
  // A function, because the table has to be read anew after the second start.
  const booked = () => service.control.areas.lessons.tables.lessons.filter(({ walkIn }) => walkIn)
  const app = await startApp({ program: 'scripts/start.js', argument: '--lesson' })
  await app.page('main')
  const [lesson] = booked()
  expect(lesson).toBeDefined()
  // A later start looks for the service again: it may have ended.
  await app.startAgain()
  // Splitting gives one part more than there are matches: one message makes 2 parts, two make 3.
  // More than 2 therefore means that the second start has reported too, and only then does the
  // comparison below prove anything.
  await waitFor('the second look', () => app.output.split('本地服务已经在运行').length > 2)
  expect(booked()).toEqual([lesson])
})
