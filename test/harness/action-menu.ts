import type { Frame, Page } from 'puppeteer-core'

/** Hovers a round button and presses one of those that slide out of it. */
export async function pressInMenu(page: Page | Frame, menu: string, entry: string): Promise<void> {
  await page.locator(menu).hover()
  // Until the column is as high as all it holds, its buttons still move, or lie behind the round one.
  const isOut = (button: Element) => {
    const { clientHeight, scrollHeight } = button.closest('[class*=more]')!
    return clientHeight > 0 && clientHeight === scrollHeight
  }
  await page.locator(`[aria-label=${entry}]`).filter(isOut).click()
}
