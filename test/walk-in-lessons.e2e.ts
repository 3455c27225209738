import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { pressClose, waitFor } from '#test/harness/app'
import { freePort } from '#test/harness/free-port'
import { click, enterLesson, sees, signIn } from '#test/harness/sign-in'
import { picture, test } from '#test/harness/test'

/**
 * Waits until the teacher shows the lesson's film. Notices are pressed away, also one that comes after it. Films run
 * three times as fast.
 */
async function begin(page: Page): Promise<void> {
  await waitFor('the lesson’s film', () =>
    page
      .evaluate(() => {
        const films = () => [...document.querySelectorAll('video')].filter(({ duration }) => duration < 60)
        const pressed = () => {
          const notices = [
            ...document.querySelectorAll<HTMLElement>('[role=alertdialog], [role=dialog]'),
          ].filter(({ innerText }) => /准备上课|开始上课/.test(innerText))
          for (const notice of notices) notice.querySelector('button')?.click()
          return notices.length
        }
        if (pressed() || !films().length) return false
        setInterval(() => {
          pressed()
          for (const film of films()) film.playbackRate = 3
        }, 100)
        return true
      })
      // The page moves to the one of its course.
      .catch(() => false),
  )
}

const choose = (page: Page, letter: string) =>
  page.locator(`::-p-xpath(//*[@role="option"][b="${letter}"])`).click()

/** What the child answers to the questions of a block lesson, in their order. */
const answers: [question: string, answer: (page: Page) => Promise<unknown>][] = [
  ['该用哪一块积木', page => choose(page, 'B')],
  [
    '哪些小动物会飞',
    async page => {
      await choose(page, 'A')
      await choose(page, 'C')
    },
  ],
  ['移动 3 次', page => page.locator('[aria-label="第1空"]').fill('30')],
  [
    '它们都爱吃什么',
    async page => {
      for (const name of ['rabbit-face', 'carrot', 'monkey-face', 'banana', 'dog-face', 'bone'])
        await page.locator(`img[src*="${name}"]`).click()
    },
  ],
  ['你想带小猫去哪里玩', page => choose(page, 'A')],
]

async function answerAll(page: Page, confirm: string): Promise<void> {
  for (const [question, answer] of answers) {
    await sees(page, question)
    await answer(page)
    await click(page, confirm)
  }
}

/** Hands in the task as it is, and goes on when the teacher has seen it. */
async function handIn(page: Page): Promise<void> {
  await page.locator('[aria-label="课堂任务"] [title="关闭"]').click()
  // A guide shows where the buttons are.
  await page.mouse.click(300, 500)
  await click(page, '提交作业')
  await click(page, '提交')
  await click(page, '继续上课', 'button:enabled')
}

/** How the child takes part in each kind of lesson. */
const kinds: Record<string, { window: string; takesPart(page: Page): Promise<void> }> = {
  blocks: {
    window: 'class',
    async takesPart(page) {
      await answerAll(page, '提交')
      await handIn(page)
    },
  },
  python: {
    window: 'python',
    async takesPart(page) {
      for (const file of ['hello.py', 'maze.py', 'guess.py']) {
        await page.waitForSelector(`.tabs .shown[title="${file}"]`)
        await click(page, '提交')
        await click(page, '继续上课', 'button:enabled')
      }
    },
  },
  robot: { window: 'class', takesPart: handIn },
  second: {
    window: 'class',
    async takesPart(page) {
      await answerAll(page, '确定')
      await page.locator('[aria-label="操作scratch题"] [title="关闭"]').click()
      await click(page, '交作品')
      await click(page, '确定')
    },
  },
}

test.concurrent.for(Object.entries(kinds))(
  'whoever starts the application can sit in a lesson: %s',
  { timeout: 400_000 },
  async ([kind, { window, takesPart }], { startApp, service }) => {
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
