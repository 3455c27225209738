import type { Frame, Page } from 'puppeteer-core'
import type { Service } from '#service/core/service'
import type { TestApp } from './app'
import { noteLook } from './hard-to-use'

/** Signs the service's first student, or another one, in on the login page. */
export async function signIn(page: Page, service: Service, student = firstStudent(service)): Promise<void> {
  await page.locator('input[placeholder="请输入账号"]').fill(student.mobile)
  await page.locator('input[type="password"]').fill(student.password)
  await click(page, '登录', 'button:enabled')
}

/** Signs a student in on the class client's login page. */
export async function signInToClass(
  page: Page,
  service: Service,
  student = firstStudent(service),
): Promise<void> {
  await page.locator('input[placeholder="请输入账号或昵称"]').fill(student.mobile)
  await page.locator('input[placeholder="输入密码"]').fill(student.password)
  await click(page, '登录', 'button:enabled')
}

function firstStudent(service: Service) {
  const { mobile, password } = service.control.areas.account.first
  return { mobile, password: password! }
}

/** Presses the element with exactly this text, as soon as it stands still and nothing lies over it. */
export async function click(page: Page, text: string, selector = 'button, a'): Promise<void> {
  const found = await page.waitForFunction(
    (wanted, which) => {
      const state = globalThis as { lastSeen?: string }
      // A busy page holds a movement at its first frame, where the element only seems to stand still.
      const moving = document
        .getAnimations()
        // Rays and lights of an element move without it.
        .filter(
          ({ effect, playState }) => playState === 'running' && !(effect as KeyframeEffect).pseudoElement,
        )
        .map(({ effect }) => (effect as KeyframeEffect).target)
      for (const element of document.querySelectorAll<HTMLElement>(which)) {
        if (element.innerText.trim() !== wanted) continue
        if (moving.some(target => target?.contains(element))) continue
        const { x, y, width, height } = element.getBoundingClientRect()
        const middle = { x: x + width / 2, y: y + height / 2 }
        if (!element.contains(document.elementFromPoint(middle.x, middle.y))) continue
        const place = JSON.stringify(middle)
        if (state.lastSeen === place) return middle
        state.lastSeen = place
        return undefined
      }
    },
    { timeout: 60_000, polling: 100 },
    text,
    selector,
  )
  const { x, y } = (await found.jsonValue())!
  await noteLook(page)
  await page.mouse.click(x, y)
}

/** Waits until the page shows this text somewhere. */
export async function sees(page: Page | Frame, text: string): Promise<void> {
  // Asking at every frame would keep the page drawing.
  const options = { timeout: 60_000, polling: 200 }
  await page.waitForFunction(wanted => document.body.innerText.includes(wanted), options, text)
  await noteLook(page)
}

/** Waits until a recorder shows so many seconds or more: each stands there for a moment only. */
export async function hasRecorded(page: Page, seconds: number): Promise<void> {
  const shows = (least: number) =>
    [...document.body.innerText.matchAll(/(?<!\d ?|:)00:(\d\d)(?![\d:])/g)].some(
      ([, shown]) => Number(shown) >= least,
    )
  await page.waitForFunction(shows, { polling: 200 }, seconds)
}

/** Waits until no dialog is open. */
export async function noDialog(page: Page | Frame): Promise<void> {
  await page.waitForFunction(() => !document.querySelector('[role=dialog]'), { polling: 100 })
}

/** From the reminder on the home page into class. */
export async function enterLesson(main: Page): Promise<void> {
  await sees(main, '开课提醒')
  await main.locator('[role=dialog] [title="关闭"]').click()
  await click(main, '上课')
}

/** Signs in and goes into the lesson that has begun. Answers the class window. */
export async function joinLesson(app: TestApp, service: Service): Promise<Page> {
  const main = await app.page('main')
  await signIn(main, service)
  await enterLesson(main)
  const page = await app.page('class')
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  return page
}

/** The pointer comes back without a pressed button: it was let go elsewhere, such as over a dialog of the system. */
export async function comeBackReleased(page: Page, x: number, y: number): Promise<void> {
  const session = await page.createCDPSession()
  await session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', buttons: 0, x, y })
  await session.detach()
}
