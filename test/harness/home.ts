import type { Page } from 'puppeteer-core'
import { click, sees } from './sign-in'

/** Waits for the home page until the search for updates is over: no class window opens before. */
export async function homeReady(home: Page): Promise<void> {
  await sees(home, '欢迎来到塔沃米优王国')
  await home.waitForSelector('.checking', { hidden: true })
}

/** Presses a start picture of the home page. */
export async function startCreating(home: Page, caption: '图形编程' | '机器人' | 'Python'): Promise<void> {
  await homeReady(home)
  await click(home, caption)
}
