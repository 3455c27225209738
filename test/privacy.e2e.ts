import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { startCreating } from '#test/harness/home'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

test('the login stands in one place, and ends when the student signs out', async ({ service, app }) => {
  const { lessons, account } = service.control.areas
  lessons.set(account.first.id, [])
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '图形编程')
  const page = await app.page('class')
  await page.waitForSelector('#ideIframe')
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string)
  const profile = () =>
    fetch(`${service.origin}/v1/scratch-server/student/users:profile`, { headers: { token } })
  expect((await profile()).status).toBe(200)
  // The pages of every port on this computer can read these.
  expect(await page.evaluate(() => document.cookie)).toMatch(/^(session=[\w-]+)?$/)

  // As when its console window is closed.
  await app.quit('SIGHUP')
  const files = readdirSync(app.folder, { recursive: true, withFileTypes: true })
  const places = files
    .filter(file => file.isFile())
    .map(file => join(file.parentPath, file.name))
    .filter(file => readFileSync(file).includes(token))
    .map(file => relative(app.folder, file))
  expect(places.filter(place => !place.startsWith('browser/Default/Local Storage/'))).toEqual([])

  await app.start()
  const again = await app.page('main')
  await sees(again, '欢迎来到塔沃米优王国')
  await again.evaluate(() => (location.hash = '#/setting'))
  await click(again, '退出登录')
  await expect.poll(async () => (await profile()).status).toBe(401)
})
