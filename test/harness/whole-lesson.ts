import type { Page } from 'puppeteer-core'
import { waitFor } from './app'
import { click, sees } from './sign-in'

/**
 * Waits until the teacher shows the lesson's film. Notices are pressed away, also one that comes after it. Films run
 * three times as fast.
 */
export async function begin(page: Page): Promise<void> {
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
    // A cover lies over it meanwhile.
    await page.waitForFunction(
      () => !document.querySelector('.picture:not(.shown)') && !document.body.innerText.includes('正在加载'),
    )
    await answer(page)
    await click(page, confirm)
  }
}

/** Hands in the task as it is, and goes on when the teacher has seen it. */
export async function handIn(page: Page): Promise<void> {
  await page.locator('[aria-label="课堂任务"] [title="关闭"]').click()
  // A guide shows where the buttons are.
  await page.mouse.click(300, 500)
  await click(page, '提交作业')
  await click(page, '提交')
  await click(page, '继续上课', 'button:enabled')
}

/** How a child takes part in the lessons of both live classrooms. */
export const takesPart = {
  async blocks(page: Page) {
    await answerAll(page, '提交')
    await handIn(page)
  },
  async second(page: Page) {
    await answerAll(page, '确定')
    await page.locator('[aria-label="操作scratch题"] [title="关闭"]').click()
    await click(page, '交作品')
    await click(page, '确定')
  },
}
