import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll } from 'vitest'
import { UpgradeKind } from '#common/school/upgrade'
import type { Service } from '#service/core/service'
import { pressClose, type TestApp, waitFor } from '#test/harness/app'
import { startCreating } from '#test/harness/home'
import { advanceClock } from '#test/harness/set-clock'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

interface PortalPage extends Element {
  __vue_app__: {
    config: { globalProperties: { $pinia: { state: { value: { root: { classMode: string } } } } } }
  }
}

const minute = 60_000
let installation = ''

function pack(...options: string[]): void {
  execFileSync(process.execPath, ['scripts/package.js', '--store', ...options], { stdio: 'pipe' })
}

/** A script of the block IDE in the version that the next start runs. */
function installedScript(): string {
  const { folder } = JSON.parse(readFileSync(join(installation, 'current.json'), 'utf8'))
  const scripts = join(installation, 'versions', folder, 'dist/static/ide/scripts')
  return join(scripts, readdirSync(scripts).find(name => name.endsWith('.js'))!)
}

function damage(file: string): string {
  const good = readFileSync(file, 'utf8')
  writeFileSync(file, `${good} `)
  return good
}

/** Answers the box of a finished download; gives the main window of the new start. */
async function restartNow(app: TestApp): Promise<Page> {
  const before = await app.page('main')
  await click(await app.page('box'), '现在重启')
  return waitFor('the new start', async () => {
    const page = await app.page('main')
    return page === before ? undefined : page
  })
}

/** The window is minimised for half an hour, and restored. Nothing may look for updates again then. */
async function comeBackLater(home: Page, service: Service): Promise<void> {
  const asked = service.control.received('study_schedules:current').length
  await home.evaluate(advanceClock, 31 * minute)
  const restored = home.evaluate(
    () => new Promise<true>(done => void tavomiDesktop!.on('app_restore', () => done(true))),
  )
  const frame = await home.createCDPSession()
  const { windowId } = await frame.send('Browser.getWindowForTarget')
  // A busy computer may not notice a window that is back within a moment.
  await waitFor('the restored window', async () => {
    for (const windowState of ['minimized', 'normal'] as const) {
      await frame.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
      await home.waitForFunction(
        state => document.visibilityState === state,
        { polling: 100 },
        windowState === 'normal' ? 'visible' : 'hidden',
      )
    }
    return Promise.race([restored, new Promise<false>(done => setTimeout(done, 2000, false))])
  })
  // The page's own question for the lesson, which leads to a new search, would be on its way before this one.
  const { host } = new URL(service.origin)
  await home.evaluate(
    async path => void (await fetch(path)),
    `/relay/http/${host}/v1/student/student/get_unix`,
  )
  expect(service.control.received('study_schedules:current')).toHaveLength(asked)
}

beforeAll(() => {
  installation = mkdtempSync(join(tmpdir(), 'tavomi-installation-'))
  pack('--installation', installation)
})
afterAll(() => rmSync(installation, { recursive: true, force: true, maxRetries: 5 }))

test('a download goes on when the window comes back after a long time, and makes way for a lesson', async ({
  service,
  startApp,
}) => {
  const { update, lessons, account } = service.control.areas
  lessons.set(account.first.id, [{ startsIn: 100 * minute, title: '太空大冒险' }])
  writeFileSync(join(update.folder, 'tavomi-99.0.0-linux.zip'), 'never loaded')
  update.upgrade = UpgradeKind.force
  service.control.disturb(/^\/ide\/package/, { delay: Number.POSITIVE_INFINITY })
  const app = await startApp({ program: join(installation, 'start.js') })
  const home = await app.page('main')
  await signIn(home, service)
  await sees(home, '正在下载')

  await comeBackLater(home, service)
  await sees(home, '正在下载')

  service.control.setClockOffset(97 * minute)
  await home.evaluate(advanceClock, 66 * minute)
  await sees(home, '开课提醒')
  expect(await home.evaluate(() => location.hash)).toBe('#/home')
})

test('what is for another system is no update', async ({ service, startApp }) => {
  const { lessons, account } = service.control.areas
  lessons.set(account.first.id, [])
  const info = { version: '99.0.0', resource_url: 'tavomi-99.0.0-win32.zip', sha512: '', size: 1 }
  const data = { upgrade: UpgradeKind.force, new_version_info: info }
  service.control.disturb(/check_upgrade/, { status: 200, body: { code: 0, data } })
  const app = await startApp({ program: join(installation, 'start.js') })
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '图形编程')
  await app.page('class')
  expect(service.control.received('tavomi-99')).toEqual([])
})

test('the client updates itself and repairs its files', async ({ service, startApp }) => {
  // A second try begins with the first version, too.
  rmSync(installation, { recursive: true, force: true, maxRetries: 5 })
  pack('--installation', installation)
  const { update, lessons, account } = service.control.areas
  pack('--version', '1.28.0', '--output', update.folder, '--system', 'linux', '--updates')
  lessons.set(account.first.id, [])
  const refusal = service.control.disturb(/^\/ide\/package\/tavomi/, { status: 404 })

  const app = await startApp({ program: join(installation, 'start.js') })
  await signIn(await app.page('main'), service)
  const offer = await app.page('box')
  await sees(offer, '检测到塔沃米优有更新，是否马上更新')
  await click(offer, '马上更新')
  await sees(await app.page('main'), '服务器没有给出安装包（404）')
  await picture(await app.page('main'), 'update-error')
  await comeBackLater(await app.page('main'), service)

  await click(await app.page('main'), '刷新重试')
  await sees(await app.page('box'), '最新版本已下载，将在重启程序后更新')
  // Who closes the box goes on with the old version until the next start.
  await pressClose(await app.page('box'))
  await sees(await app.page('main'), '欢迎来到塔沃米优王国')
  await app.restart()
  const updated = await app.page('main')
  await sees(updated, '欢迎来到塔沃米优王国')
  expect(await updated.evaluate(() => globalThis.tavomiDesktop?.facts.version)).toBe('1.28.0')
  await waitFor('the answered check', () => service.control.received('check_upgrade').length > 1)
  refusal()

  await app.quit()
  const good = damage(installedScript())
  await app.start()
  await sees(await app.page('main'), '您的应用文件被意外损坏')
  await click(await app.page('main'), '重新安装')
  await sees(await restartNow(app), '欢迎来到塔沃米优王国')
  expect(readFileSync(installedScript(), 'utf8')).toBe(good)

  await app.quit()
  damage(installedScript())
  lessons.set(account.first.id, [{ startsIn: 2 * 60_000 }])
  await app.start()
  const home = await app.page('main')
  await sees(home, '开课提醒')
  await home.locator('[role=dialog] [title="关闭"]').click()
  // A box would also lie over the button; and once the IDE has loaded, the main window is gone.
  expect(await home.evaluate(() => document.body.innerText.includes('意外损坏'))).toBe(false)
  // The files are compared beside the page, which says nothing of it when a lesson is near.
  await home.waitForFunction(() => {
    const { config } = document.querySelector<PortalPage>('#app')!.__vue_app__
    return config.globalProperties.$pinia.state.value.root.classMode === 'online'
  })
  await click(home, '上课')
  const online = await app.page('class')
  expect(new URL(online.url()).origin).toBe(service.origin)
  // Whoever takes over the web site runs nothing on the computer.
  const lent = await online.evaluate(() => Object.keys(tavomiDesktop!.capabilities).sort())
  expect(lent).toEqual(['hardware', 'network', 'outside', 'screenshot'])
  const frame = await (await online.waitForSelector('#ideIframe'))!.contentFrame()
  await waitFor('the block IDE of the web site', () =>
    frame!.evaluate(() => document.body.innerText.includes('可乐')).catch(() => false),
  )
  await picture(online, 'class-online')
})
