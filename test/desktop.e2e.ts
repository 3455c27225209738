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

/** Clicks the close button of the window's frame, as far as the page can tell. */
async function clickClose(page: Page): Promise<void> {
  const session = await page.createCDPSession()
  await session.send('Page.close').catch(() => {})
  await session.detach().catch(() => {})
}

/** The browser's own way to load a page again, as by a key. Resolves when the browser has done or refused it. */
async function pressReload(page: Page): Promise<void> {
  const session = await page.createCDPSession()
  await session.send('Page.enable')
  const settled = new Promise(done => session.once('Page.frameStoppedLoading', done))
  await session.send('Page.reload').catch(() => {})
  await settled
  await session.detach()
}

async function openClass(from: Page, guide = false): Promise<void> {
  await from.evaluate(
    (address, value) => tavomiDesktop!.send('open_scratch', 'local', '', address, value),
    classPage,
    guide,
  )
}

test('windows open, keep open, come back and hand over', async ({ app, service }) => {
  let main = await app.page('main')
  await main.waitForFunction(() => innerWidth === 1280 && innerHeight === 820)
  expect(new URL(main.url()).search).toBe('?&iswisdom=false')
  await main.evaluate(() => tavomiDesktop!.setGlobal('globalStore', { globalStore: { kept: true } }))

  // A class window closes only when its page lets it.
  await openClass(main)
  const lesson = await app.page('class')
  await lesson.waitForFunction(() => outerWidth === screen.availWidth)
  expect(lesson.url()).toBe(classPage)
  await lesson.evaluate(() => {
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: false })
    tavomiDesktop!.send('close_homepage')
    tavomiDesktop!.on('window_close_request', () => (document.title = '要关闭'))
  })
  await app.windows('class')
  await lesson.evaluate(() => {
    // A key that loads the page afresh must not lose the work either.
    document.title = '没有重新加载'
  })
  await pressReload(lesson)
  expect(await lesson.title()).toBe('没有重新加载')
  await clickClose(lesson)
  await lesson.waitForFunction(() => document.title === '要关闭')
  await lesson.evaluate(() => {
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: true })
    tavomiDesktop!.send('create_homepage', false)
  })
  await clickClose(lesson)
  await app.windows('main')
  main = await app.page('main')
  expect(await main.evaluate(() => tavomiDesktop!.getGlobal('globalStore'))).toEqual({
    globalStore: { kept: true },
  })

  await pressReload(main)
  await main.waitForFunction(() => globalThis.tavomiDesktop && document.readyState === 'complete')

  // A second start brings the window back; with a token everything closes, and the portal opens as that student.
  await openClass(main)
  await (await app.page('class')).evaluate(() =>
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: false }),
  )
  await app.startAgain()
  await app.windows('main', 'class')
  const { areas, sessions } = service.control
  const token = sessions.start(areas.account.first.id)
  await app.startAgain(`tavomi://wisdom?token=${token}`)
  await waitFor('the first main window to close', () => main.isClosed())
  await app.windows('main')
  main = await app.page('main')
  const address = await main.evaluate(() => performance.getEntriesByType('navigation')[0]!.name)
  expect(new URL(address).search).toBe(`?token=${token}&iswisdom=true`)
  // The class page does not close the main window of a token start, and a later main page has no token.
  await main.evaluate(() => tavomiDesktop!.send('close_homepage'))
  await openClass(main)
  await app.windows('main', 'class')
})

test('a hung class page and a Python page that does not load are opened again', async ({ startApp }) => {
  const app = await startApp({ errorsExpected: true })
  const main = await app.page('main')
  await openClass(main)
  const lesson = await app.page('class')
  const blockedShort = block(lesson, 9000)

  const nowhere = 'http://127.0.0.1:9/python'
  await main.evaluate(address => tavomiDesktop!.send('open_python', 'online', address, ''), nowhere)
  let failed = await app.page('box')
  for (let failure = 1; failure < 5; failure++) {
    expect(await failed.$eval('p', text => text.textContent)).toBe('页面加载失败，请点击确认按键重新加载页面')
    await failed.click('a')
    await waitFor('the answered box to go', () => failed.isClosed())
    failed = await app.page('box')
  }
  await blockedShort
  await app.windows('main', 'class', 'box')

  void block(lesson, 60_000).catch(() => {})
  await app.windows('main', 'class', 'box', 'box')
  const hung = await app.page('box')
  expect(await hung.$eval('p', text => text.textContent)).toBe('页面卡住了，请点击确认按键重新加载页面')
  await hung.click('a')
  await waitFor('the hung page to go', () => lesson.isClosed())
  expect((await app.page('class')).url()).toBe(classPage)

  await failed.click('a')
  await waitFor('the application to end', () => main.isClosed())
  await app.windows('main')
})
