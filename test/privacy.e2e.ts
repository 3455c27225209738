/*
 * Checks where a student's login can be found outside the page that uses it: in cookies, in files
 * of the app's folder, in the list of processes and behind a local address. Each test takes the
 * real token and searches for its exact text, so a place that holds it in another form would not
 * be noticed. The first test also follows the token to its end, from accepted to refused after
 * signing out.
 */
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
  // The stored value is JSON, so it has to be parsed; with its quotation marks it would match
  // neither the header nor the search in the files.
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string)
  const profile = () =>
    fetch(`${service.origin}/v1/scratch-server/student/users:profile`, { headers: { token } })
  expect((await profile()).status).toBe(200)
  // The pages of every port on this computer can read these.
  expect(await page.evaluate(() => document.cookie)).toMatch(/^(session=[\w-]+)?$/)

  // As when its console window is closed.
  await app.quit('SIGHUP')
  // The folder is read after the app has quit, when what it writes on closing is there too.
  const files = readdirSync(app.folder, { recursive: true, withFileTypes: true })
  const places = files
    .filter(file => file.isFile())
    .map(file => join(file.parentPath, file.name))
    .filter(file => readFileSync(file).includes(token))
    .map(file => relative(app.folder, file))
  // The browser's local storage is the one place allowed; any other path that holds the token
  // appears in the failure message.
  expect(places.filter(place => !place.startsWith('browser/Default/Local Storage/'))).toEqual([])

  await app.start()
  const again = await app.page('main')
  // The home page appears without signIn, so the login has outlived the restart.
  await sees(again, '欢迎来到塔沃米优王国')
  await again.evaluate(() => (location.hash = '#/setting'))
  await click(again, '退出登录')
  await expect.poll(async () => (await profile()).status).toBe(401)
})

test('another account of the computer finds no login in the list of processes, nor behind an address there', async ({
  service,
  startApp,
}) => {
  const { areas, sessions } = service.control
  const token = sessions.start(areas.account.first.id)
  const app = await startApp({ argument: `tavomi://wisdom?token=${token}` })
  const page = await app.page('main')
  await page.waitForFunction(() => document.readyState === 'complete')
  const processes = readdirSync('/proc')
    .filter(name => Number(name))
    .map(id => {
      // A process can end between the listing and the reading, which then throws; an empty text
      // matches nothing below.
      try {
        return readFileSync(`/proc/${id}/cmdline`, 'utf8')
      } catch {
        return ''
      }
    })
  expect(processes.filter(text => text.includes(token))).toEqual([])
  // Arguments in cmdline end with a zero byte, so including it matches this exact folder and not a
  // longer path that begins the same.
  const browser = processes.find(text => text.includes(`--user-data-dir=${app.folder}/browser\0`))!
  const [, port] = /MAP 127\.0\.0\.1:80 127\.0\.0\.1:(\d+)/.exec(browser)!
  // A browser with a display is told where to begin by a further start, which the list shows.
  const { pathname } = new URL(await page.evaluate(() => document.referrer))
  const reply = await fetch(`http://127.0.0.1:${port}${pathname}`)
  // The status is compared as well, since an error page without the token would prove nothing.
  expect([reply.status, (await reply.text()).includes(token)]).toEqual([200, false])
})
