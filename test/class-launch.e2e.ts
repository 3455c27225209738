/*
 * Follows a child from the home page through the countdown into class, out again after a new
 * login, and on to the Python window. Windows open and close on the way, so the test asks the app
 * for the page it needs next by name. Meanwhile it checks that log records outlive a reload, and
 * that the Python window opens once an interpreter is there.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { pressClose, reload, waitFor } from '#test/harness/app'
import { click, sees, signIn, signInToClass } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const second = 1000

/** What the page's tracker still has to send, by the text of each record. */
function waitingLogs(page: Page): Promise<unknown[]> {
  return page.evaluate(() => window.$tracker!.cacheLogs.map(log => `${log.timestamp} ${log.payload}`))
}

test('a child goes from the home page into class, and signs in again when the login has ended', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, logStore } = control.areas
  const student = account.first.id
  // The service's clock is 90 seconds off the computer's. A countdown that went by the computer's
  // own clock would not show the 25 seconds set further down.
  control.setClockOffset(90 * second)
  // The status is 200 and the refusal is in the body, so the page must read `code` to know that
  // its records were not taken. The returned function ends the disturbance.
  const refusal = control.disturb('/log-store/track', { status: 200, body: { code: 1 } })
  const [lesson] = lessons.set(student, [{ startsIn: 600 * second, title: '小猫捉迷藏' }])
  const tools = mkdtempSync(join(tmpdir(), 'tavomi-python-'))
  const interpreter = join(tools, 'python3')
  // Nothing exists at this path yet, so the first check of Python fails.
  const app = await startApp({ environment: { TAVOMI_PYTHON: interpreter } })
  const main = await app.page('main')
  await signIn(main, service)
  await sees(main, '开课提醒')
  await main.locator('[role=dialog] [title="关闭"]').click()

  lesson!.start = control.now() + 25 * second
  await click(main, '上课')
  const page = await app.page('class')
  await page.waitForFunction(() => /离上课还有\s*00:00:[012]\d/.test(document.body.innerText))
  await sees(page, '小猫捉迷藏')
  expect(await page.evaluate(() => innerWidth)).toBe(1920)
  // The IDE has loaded: the class has the screen to itself.
  await waitFor('the main window to close', async () => {
    const open = await app.pages()
    return !open.some(([name]) => name === 'main')
  })
  await picture(page, 'class-waiting')
  await sees(page, '正式开始上课啦')

  const before = await waitingLogs(page)
  // With an empty list the `every` further down would pass without proving anything.
  expect(before.length).toBeGreaterThan(3)
  // The refusal ends after the reload, so the old records can arrive only if the page kept them
  // across it.
  await reload(page)
  refusal()
  await page.waitForFunction(() => window.$tracker)
  await page.evaluate(() => window.$tracker!.uploadLog())
  await waitFor('the records from before the reload', () => {
    const arrived = new Set(logStore.map(log => `${log.timestamp} ${log.payload}`))
    return before.every(log => arrived.has(String(log)))
  })

  lessons.course(lesson!.course)!.classification = 102
  await reload(page)
  await page.waitForFunction(() => location.hash.startsWith('#/rovik'))
  await sees(page, '小猫捉迷藏')

  // Checked before the session ends, because from then on errors with 401 are expected and
  // filtered out.
  expect(app.errors).toEqual([])
  control.sessions.end(student)
  await reload(page)
  await sees(page, '请重新登录')
  await signInToClass(page, service)
  await sees(page, '正式开始上课啦')
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await click(page, '确定')
  await app.windows('main')
  lessons.set(student, [])
  // The login from the class holds at home, too.
  const again = await app.page('main')
  await sees(again, '欢迎来到塔沃米优王国')
  // Only the refused requests of the ended login.
  expect(app.errors.splice(0).filter(error => !error.includes('401'))).toEqual([])

  await again.goto('http://127.0.0.1/test/pages/launch.html')
  await again.evaluate('openPython()')
  await sees(again, 'python环境运行检测结果')
  await sees(again, 'python环境异常，请联系您的服务老师')
  await picture(again, 'python-broken')
  await app.windows('main')
  // A script without commands ends with success, and that is enough for the check. It must be
  // executable, hence the mode.
  writeFileSync(interpreter, '#!/bin/sh\n')
  chmodSync(interpreter, 0o755)
  await again.evaluate('openPython()')
  const workspace = await app.page('python')
  await sees(workspace, 'newFile.py')

  // The window's own close button leads back too, though the main window has gone.
  await workspace.evaluate(() => tavomiDesktop!.send('close_homepage'))
  await app.windows('python')
  await pressClose(workspace)
  await click(workspace, '不保存')
  await app.windows('main')
  rmSync(tools, { recursive: true })
})
