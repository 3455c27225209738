import type { Page } from 'puppeteer-core'
import { type TestApp, unlessClosed } from './app'
import { click } from './sign-in'

/** The Python window, once nothing covers the workspace any more. */
export async function pythonWindow(app: TestApp): Promise<Page> {
  const page = await app.page('python')
  await page.waitForFunction(
    () => document.querySelector('.python') && !document.querySelector('[role=progressbar]'),
    { polling: 100 },
  )
  return page
}

/** Opens the Python workspace by itself, which needs nobody to be signed in. */
export async function openWorkspace(app: TestApp): Promise<Page> {
  const main = await app.page('main')
  await main.evaluate(() => {
    const page = new URL('../static/web/index.html#/editor', location.href).href
    tavomiDesktop!.send('open_python', 'local', '', page, true)
  })
  return pythonWindow(app)
}

/** Only the portal opens windows, and the Python window closes it: perhaps only now. */
export async function openClassBeside(app: TestApp, python: Page, address: string): Promise<void> {
  await app.windows('python')
  await python.evaluate(() => tavomiDesktop!.send('create_homepage'))
  const portal = await app.page('main')
  const openAndClose = (page: string) => {
    tavomiDesktop!.send('open_scratch', 'local', '', page, false)
    tavomiDesktop!.closeWindow()
  }
  await portal.evaluate(openAndClose, address).catch(unlessClosed)
}

/** Puts a text into the file that the Python workspace shows, in place of its own. */
export async function write(page: Page, text: string): Promise<void> {
  await page.locator('.code:not(.read-only) .ace_content').click()
  await page.keyboard.down('Control')
  await page.keyboard.press('a')
  await page.keyboard.up('Control')
  await page.keyboard.sendCharacter(text)
  // A moment after a press the editor takes the keyboard once more. No child is quicker.
  await page.evaluate(() => new Promise<void>(done => setTimeout(done)))
}

/** Makes a file or a folder where the marked entry is, and waits for it under its route. */
export async function add(
  page: Page,
  kind: '添加文件' | '添加文件夹',
  typed: string,
  made: string,
): Promise<void> {
  await page.locator(`[title="${kind}"]`).click()
  await page.locator('[role=dialog] input').fill(typed)
  await click(page, '确定')
  await page.waitForSelector(`aside [title="${made}"]`)
}
