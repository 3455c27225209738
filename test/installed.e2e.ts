/*
 * Packs the application twice, once as an installation and once as version 99.0.0, and goes with
 * the installed one from signing in to the finished update. The class window saves a work on the
 * way. The update is laid into the service's folder while the application already runs, and the
 * home page then offers, downloads and starts it.
 */
import { execFileSync } from 'node:child_process'
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll } from 'vitest'
import { findBrowser } from '#platform/shell/find-browser'
import { waitFor } from '#test/harness/app'
import { BarePage } from '#test/harness/bare-page'
import { expect, test } from '#test/harness/test'

const place = mkdtempSync(join(tmpdir(), 'tavomi-family-'))
const newest = join(place, 'packages')
afterAll(() => rmSync(place, { recursive: true, force: true, maxRetries: 5 }))

beforeAll(() => {
  // The script runs synchronously, so both packages are complete before the test starts. The
  // folder name has a space and Chinese characters on purpose of the check: paths have to bear
  // both.
  const pack = (...options: string[]) =>
    execFileSync(process.execPath, ['scripts/package.js', '--store', ...options], { stdio: 'pipe' })
  pack('--installation', join(place, '我的 软件'))
  pack('--version', '99.0.0', '--output', newest, '--system', 'linux', '--updates')
})

test('a family without any programs saves a work, and gets the next version', async ({
  service,
  startApp,
}) => {
  const { account, lessons, update, works } = service.control.areas
  lessons.set(account.first.id, [])
  const { mobile, password } = account.first
  // With an empty PATH no program is found by its bare name, so the browser is handed over by its
  // path.
  const app = await startApp({
    program: join(place, '我的 软件/塔沃米优'),
    environment: { PATH: '', TAVOMI_BROWSER: findBrowser()! },
  })
  let home = await BarePage.of(app, '/renderer/')
  await home.run(() => localStorage.setItem('firstCheckDevice', '1'))
  await home.type('请输入账号', mobile)
  await home.type('请输入8-16位数字或字母组合', password!)
  await home.press('登录')
  await home.sees('欢迎来到塔沃米优王国')
  const searched = () => home.run(() => !document.querySelector('.checking'))
  await waitFor('the end of the search for updates', searched)
  await home.press('图形编程')
  const work = await BarePage.of(app, '/static/web/')
  await work.press('保存')
  await expect.poll(() => works.works).toMatchObject([{ type: 'NORMAL' }])

  cpSync(newest, update.folder, { recursive: true })
  await work.run(() => tavomiDesktop!.closeWindow())
  await work.press('不保存')
  home = await BarePage.of(app, '/renderer/')
  await (await BarePage.of(app, '/shell/')).press('马上更新')
  await home.sees('正在下载')
  await (await BarePage.of(app, '/shell/')).press('现在重启')
  // The restart replaces the page, so it is looked up afresh in each round.
  await waitFor('the next version', async () => {
    const page = await BarePage.of(app, '/renderer/')
    return (await page.run(() => tavomiDesktop?.facts.version)) === '99.0.0'
  })
  await (await BarePage.of(app, '/renderer/')).sees('欢迎来到塔沃米优王国')
})
