/*
 * Clicks links, a form and framed pages that try to lead the application's window elsewhere, and
 * checks that the window keeps its address and title while web addresses are handed to the
 * system's opener. A fake xdg-open, put first on the PATH, notes each address it is given, and a
 * small HTTP server plays the outside web. The second part turns to windows that the page opens
 * itself. Script and server have to stand before the application starts, because it receives the
 * PATH at its start.
 */
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { sees } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

test('nothing leads a window of ours away; web pages open in the student’s own browser', async ({
  startApp,
  service,
}) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-opened-'))
  const notes = join(folder, 'opened')
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${notes}'\n`)
  // Without the execute bit the search along the PATH would pass over this script.
  chmodSync(join(folder, 'xdg-open'), 0o755)
  const server = createServer((_request, reply) => reply.end('<a id="way" target="_top">x</a>')).listen(0)
  // Until the server listens, address() gives null and there is no port to read.
  await new Promise(done => server.once('listening', done))
  const { port } = server.address() as AddressInfo
  const outside = `http://localhost:${port}`

  const environment = { PATH: `${folder}:${process.env.PATH}` }
  const app = await startApp({ environment, errorsExpected: true })
  const page = await app.page('main')
  await page.waitForFunction(() => location.hash === '#/login')
  const own = page.url()
  const file = await page.evaluate(() =>
    URL.createObjectURL(new Blob(['<title>run</title>'], { type: 'text/html' })),
  )
  for (const [markup, address] of [
    ['<a id="way" href="javascript:document.title=\'run\'">x</a>'],
    [`<a id="way" href="${file}">x</a>`],
    ['<a id="way" onclick="document.title=\'run\'">x</a>'],
    [`<a id="way" href="${outside}/link">x</a>`, '/link'],
    [`<a id="way" href="${outside}/window" target="_blank">x</a>`, '/window'],
    [`<a id="way" href="${outside}/named" target="other" rel="opener">x</a>`, '/named'],
    // The school's own site, where the student is signed in as well.
    [`<a id="way" href="${service.origin}/school" target="_blank">x</a>`, '/school'],
    [`<a id="way" href="${service.origin}/named" target="other">x</a>`, '/named'],
    [`<form method="post" action="${outside}/form"><button id="way">x</button></form>`, '/form'],
    [`<iframe srcdoc='<a id="way" href="${outside}/frame" target="_top">x</a>'></iframe>`, '/frame'],
    [`<iframe src="${outside}"></iframe>`, '/far'],
    [`<iframe src="http://127.0.0.1:${port}"></iframe>`, '/near'],
  ] as const) {
    // The last row's markup goes first, so that '#way' matches one element.
    await page.evaluate(text => {
      document.querySelector('#test')?.remove()
      document.body.insertAdjacentHTML('beforeend', `<div id="test">${text}</div>`)
    }, markup)
    const isInner = markup.startsWith('<iframe')
    const place = isInner
      ? await page.waitForSelector('#test iframe').then(frame => frame!.contentFrame())
      : page
    const way = await place.waitForSelector('#way')
    await way!.evaluate(
      (element, target) => {
        if (target && element instanceof HTMLAnchorElement) element.href ||= target
        ;(element as HTMLElement).click()
      },
      address && outside + address,
    )
    // Rows without an address are not polled for; the comparison of address and title after the
    // loop covers them.
    if (address)
      await expect
        .poll(() => existsSync(notes) && readFileSync(notes, 'utf8').trim().split('\n').at(-1))
        .toBe((markup.includes(service.origin) ? service.origin : outside) + address)
  }
  expect([page.url(), await page.title()]).toEqual([own, '登录'])

  // A window that a page opens for itself, such as that of the agreement, may hold our own pages only.
  const opened = async (address: string) => {
    // Listening begins before the window is opened, or the event could pass unheard.
    const coming = new Promise<Page | null>(done => page.once('popup', done))
    await page.evaluate(url => void window.open(url, '', 'popup'), address)
    return (await coming)!
  }
  // The wheel would open them in a whole browser.
  const count = () =>
    page
      .browser()
      .targets()
      .filter(target => target.type() === 'page').length
  const before = count()
  await page.locator('a ::-p-text(账号注册)').click({ button: 'middle' })
  const agreement = await opened('#/serviceProtocol')
  // The agreement is the one page more. A second would mean that the middle click had opened
  // something too.
  expect(count()).toBe(before + 1)
  const blank = await opened('about:blank')
  await expect.poll(() => blank.isClosed()).toBe(true)
  await sees(agreement, '服务协议')
  // The window may close in the midst of this navigation, which then rejects.
  await agreement.goto(service.origin).catch(() => {})
  await expect.poll(() => agreement.isClosed()).toBe(true)
  server.close()
  rmSync(folder, { recursive: true })
})
