import type { Page } from 'puppeteer-core'
import { waitFor } from '#test/harness/app'
import { expect, test } from '#test/harness/test'

const classPage = 'http://127.0.0.1/test/pages/index.html?class=1'

function block(page: Page, milliseconds: number): Promise<unknown> {
  return page.evaluate(time => {
    const end = performance.now() + time
    while (performance.now() < end);
  }, milliseconds)
}

test('a hung class page and a Python page that does not load are opened again', async ({
  startApp,
  service,
}) => {
  const app = await startApp({ errorsExpected: true })
  const main = await app.page('main')
  await main.evaluate(address => tavomiDesktop!.send('open_scratch', 'local', '', address, false), classPage)
  const lesson = await app.page('class')
  const blockedShort = block(lesson, 7000)

  const nowhere = 'http://127.0.0.1:9/python'
  await main.evaluate(address => tavomiDesktop!.send('open_python', 'online', address, ''), nowhere)
  let failed = await app.page('box')
  for (let failure = 1; failure < 5; failure++) {
    expect(await failed.$eval('p', text => text.textContent)).toBe('页面加载失败，请点击确认按键重新加载页面')
    await failed.click('button')
    await waitFor('the answered box to go', () => failed.isClosed())
    failed = await app.page('box')
  }
  await blockedShort
  await app.windows('main', 'class', 'box')

  // A page that answers again is left alone, and nothing is asked any more.
  const blockedLong = block(lesson, 18_000)
  await app.windows('main', 'class', 'box', 'box')
  await blockedLong
  await app.windows('main', 'class', 'box')

  void block(lesson, 60_000).catch(() => {})
  await app.windows('main', 'class', 'box', 'box')
  const hung = await app.page('box')
  expect(await hung.$eval('p', text => text.textContent)).toBe('页面卡住了，请点击确认按键重新加载页面')
  await hung.click('button')
  await waitFor('the hung page to go', () => lesson.isClosed())
  expect((await app.page('class')).url()).toBe(classPage)

  await failed.click('button')
  await waitFor('the application to end', () => main.isClosed())
  await app.windows('main')

  // A page whose process ends is reported.
  const crashing = await (await app.page('main')).createCDPSession()
  void crashing.send('Page.crash').catch(() => {})
  await waitFor('the crash report', () => service.control.received('/error-reports').length > 0)
  expect(service.control.received('/error-reports')[0]!.body).toMatchObject({ origin: 'main' })
})
