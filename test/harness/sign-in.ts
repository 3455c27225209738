import type { Page } from 'puppeteer-core'
import type { Service } from '#service/core/service'

/** Signs the service's first student, or another one, in on the login page. */
export async function signIn(page: Page, service: Service, student = firstStudent(service)): Promise<void> {
  await page.locator('input[placeholder="请输入账号"]').fill(student.mobile)
  await page.locator('input[type="password"]').fill(student.password)
  await click(page, '登录', 'button:enabled')
}

function firstStudent(service: Service) {
  const { mobile, password } = service.control.areas.account.first
  return { mobile, password: password! }
}

/** Presses the visible element with exactly this text, as soon as it is there. */
export async function click(page: Page, text: string, selector = 'button, a'): Promise<void> {
  const options = { timeout: 30_000 }
  const handle = await page.waitForFunction(
    (wanted, which) =>
      [...document.querySelectorAll<HTMLElement>(which)].findLast(
        element =>
          element.innerText.trim() === wanted && element.checkVisibility({ visibilityProperty: true }),
      ),
    options,
    text,
    selector,
  )
  await (handle.asElement() as unknown as import('puppeteer-core').ElementHandle<HTMLElement>).click()
}

/** Waits until the page shows this text somewhere. */
export async function sees(page: Page, text: string): Promise<void> {
  await page.waitForFunction(wanted => document.body.innerText.includes(wanted), { timeout: 30_000 }, text)
}
