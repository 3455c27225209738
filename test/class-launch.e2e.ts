import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { waitFor } from '#test/harness/app'
import { expect, picture, test } from '#test/harness/test'

const seconds = 1000

function text(page: Page): Promise<string> {
  return page.evaluate(() => document.body.innerText)
}

async function reload(page: Page): Promise<void> {
  await Promise.all([page.waitForNavigation(), page.evaluate(() => location.reload())])
}

test('a lesson opens in its class window', async ({ service, startApp }) => {
  const { sessions, areas } = service.control
  const { id } = areas.account.first
  service.control.setClockOffset(90 * seconds)
  const [lesson] = areas.lessons.set(id, [{ startsIn: 30 * seconds, title: '小猫捉迷藏' }])
  const refusal = service.control.disturb('/log-store/track', { status: 200, body: { code: 1 } })

  const app = await startApp()
  const main = await app.page('main')
  const token = sessions.start(id)
  await main.evaluate(token => {
    tavomiDesktop!.send('open_scratch', 'local', '', `http://127.0.0.1/static/web/index.html?token=${token}&baseUrl=x&#/scratch?`)
  }, token)

  const page = await app.page('class')
  await page.waitForFunction(() => document.body.innerText.includes('小猫捉迷藏'))
  await page.waitForFunction(() => /离上课还有 00:[012]\d/.test(document.body.innerText))
  console.log(await text(page), await page.evaluate(() => [innerWidth, innerHeight, outerWidth]))
  await app.windows('class')
  await page.waitForFunction(() => document.body.innerText.includes('开始上课啦'))
  await picture(page, 'real-class')
  const logged = await page.evaluate(() => window.$tracker!.cacheLogs.length)
  console.log(logged)
  await reload(page)
  refusal()
  await page.waitForFunction(() => window.$tracker)
  await page.evaluate(() => window.$tracker!.info({ message: 'x' }, true))
  await waitFor('logs', () => areas.logStore.length >= logged)
  areas.lessons.course(lesson!.course)!.classification = 102
  await reload(page)
  await page.waitForFunction(() => location.hash.startsWith('#/rovik') && document.body.innerText.includes('王小米'))
  sessions.end(id)
  await reload(page)
  await page.waitForFunction(() => document.body.innerText.includes('登录已失效'))
  await page.evaluate(() => document.querySelector('button')!.click())
  await app.windows('main')
  console.log(app.errors)
  app.errors.splice(0)
})
