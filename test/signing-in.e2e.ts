/*
 * Drives the login pages as a student would, through typing, clicking and the keyboard, and checks
 * both what the page shows and what the service received. The service's control object supplies
 * accounts, the codes it sent and ended sessions, and can replace, delay or cut answers. The first
 * test follows one student from a wrong password to a restart that needs no login. The others
 * cover answers that do not come from the real service, sign-in by code or by link, a shifted
 * clock and a lost network.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { waitFor } from '#test/harness/app'
import { click, noDialog, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * Finds text wherever it stands, while press below goes by accessible name and role, so a button
 * must also be announced properly to be found.
 */
const see = (page: Page, text: string) => page.locator(`::-p-text(${text})`).wait()
const press = (page: Page, text: string, role = 'button') =>
  page.locator(`::-p-aria([name="${text}"][role="${role}"])`).click()

const splashGone = (page: Page) => page.waitForFunction(() => !document.getElementById('flashScreen'))

/**
 * The triple click selects what the field holds, so the typed text replaces it. The keys go to
 * whatever has the focus, and waiting for an enabled field makes sure the click can give it.
 */
async function type(page: Page, placeholder: string, text: string) {
  await page.locator(`input[placeholder="${placeholder}"]:enabled`).click({ count: 3 })
  await page.keyboard.type(text)
}

test('a student signs in, with a forgotten password first, and stays signed in', async ({
  service,
  startApp,
}) => {
  const { students, codes } = service.control.areas.account
  const { id, mobile } = students.add({ mobile: '13912345678', password: 'forgotten1', nickname: '小星星' })
  // Refused requests show in the console.
  const app = await startApp({ errorsExpected: true })
  const page = await app.page('main')

  await splashGone(page)
  await see(page, '密码登录')
  await page.waitForSelector('button.login:disabled')
  await type(page, '请输入账号', mobile)
  await type(page, '请输入8-16位数字或字母组合', 'wrong_password')
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => document.querySelector('.tip')?.textContent === '账号或密码错误')
  const shown = Date.now()
  // Not awaited here, so the toast's lifetime is measured while the test moves on to the next
  // page. The check further down expects more than 4500 ms, which shows that the toast outlives
  // the page it appeared on.
  const toastGone = page
    .waitForFunction(() => !document.querySelector('.toast.visible'))
    .then(() => Date.now() - shown)
  expect(await page.$eval('.toast.visible', toast => toast.textContent)).toContain('账号或密码错误')
  expect(await page.$eval('input[type=password]', input => input.value)).toBe('wrong_password')

  // The next page has the keyboard while it slides in, and must not scroll everything along.
  const scrolled = () => page.$eval('main', main => main.dataset.scrolled)
  // The mark is left on the element because the listener runs in the browser and cannot set a
  // variable of the test. It also records a scroll that has been undone before the check.
  await page.$eval('main', main => main.addEventListener('scroll', () => (main.dataset.scrolled = 'yes')))
  await press(page, '忘记密码 ?', 'link')
  await type(page, '请输入手机号', mobile)
  await press(page, '获取验证码')
  await press(page, '我不是机器人')
  await see(page, '59S')
  expect(await scrolled()).toBeUndefined()
  // Resetting a password asks for a code with type 2; signing in by code, in the last test, asks
  // with type 3.
  expect(service.control.received('verify_codes')[0]!.body).toMatchObject({
    sms_type: 2,
    ticket: expect.stringMatching(/.+/),
  })
  await type(page, '请输入验证码', codes.sent.at(-1)!.code)
  await press(page, '下一步')
  await type(page, '设置8-16位数字和字母新密码', 'remembered1')
  await type(page, '请再次输入新密码', 'remembered1')
  expect(await toastGone).toBeGreaterThan(4500)
  await press(page, '确定')
  await see(page, '修改密码成功')

  await see(page, '验证码登录')
  await type(page, '请输入账号', mobile)
  await type(page, '请输入8-16位数字或字母组合', 'remembered1')
  await page.keyboard.press('Enter')
  await see(page, '完善个人信息')
  await page.waitForFunction(() => document.querySelector('nav h2')?.textContent === '小星星')
  expect(await page.title()).toBe('塔沃米优')
  await picture(page, 'perfect-info')
  // Whatever has opened below it, the keys are the field's.
  await page.keyboard.type('星')
  // One character is below the lower limit of 2 and is refused. Backspace removes it, and the two
  // characters typed next are just enough.
  await page.keyboard.press('Enter')
  await see(page, '真实姓名的长度需在2到10个字符')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('王星')
  await page.keyboard.press('Enter')
  await see(page, '保存成功')
  await noDialog(page)
  expect(students.get(id)!.name).toBe('王星')
  await page.evaluate(() => history.back())
  await page.waitForFunction(() => location.hash === '#/home' && document.querySelector('nav h2'))

  // The try at capturing the screen has ended, and the next start reads its outcome.
  const settings = () => JSON.parse(readFileSync(join(app.folder, 'config.json'), 'utf8')).setting
  await waitFor('the stored settings', () => settings()?.getScreenAbnormal === false)

  await app.restart()
  const again = await app.page('main')
  await again.waitForSelector('nav h2')
  const scripts = await again.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  // The login page's script was not even loaded, so the restarted application went straight to the
  // signed-in state.
  expect(scripts.filter(name => name.includes('LoginPage'))).toEqual([])

  // Loaded anew on any page, it looks for updates: until then no class opens.
  students.edit(id, { name: '' })
  await again.evaluate(() => (location.hash = '#/myCreation'))
  const checks = service.control.received('check_upgrade').length
  await again.reload()
  await expect.poll(() => service.control.received('check_upgrade').length).toBe(checks + 1)
  await see(again, '完善个人信息')
  await type(again, '请填写学生的真实中文姓名', '王星')
  service.control.sessions.end(id)
  // Another request may have led to the login page already.
  await again.evaluate(() => document.querySelector<HTMLElement>('[role=dialog] button')?.click())
  await see(again, '密码登录')
  await noDialog(again)
  // Going back in the history must not lead past the login page once the session has ended.
  await again.evaluate(() => history.back())
  await see(again, '密码登录')
})

test("in a WLAN that answers itself, signing in says so, and the student's profile stays", async ({
  service,
  open,
}) => {
  const { control } = service
  // A network's own login page arrives with status 200, so the status alone cannot tell it from a
  // real answer. The empty record is the same case with valid JSON that lacks the expected fields.
  const loginPage = { status: 200, body: '<!doctype html><title>WLAN</title>', type: 'text/html' }
  const emptyRecord = { status: 200, body: {} }
  const { mobile, password } = control.areas.account.first
  // Leaves the page with both fields filled in and the wrong answer lifted, so the caller can
  // simply press the button again.
  const signInAt = async (address: string, [account, secret]: [string, string], answer: object) => {
    const page = await open(address, { errorsExpected: true })
    await page.waitForSelector(`input[placeholder="${account}"]`)
    await splashGone(page)
    await type(page, account, mobile)
    await type(page, secret, password!)
    const signedIn = control.disturb(/student\/login$/, answer)
    await click(page, '登录', 'button:enabled')
    await sees(page, '请查看您的电脑时间是否正确或网络是否正常')
    signedIn()
    return page
  }
  await signInAt('static/web/index.html#/login', ['请输入账号或昵称', '输入密码'], emptyRecord)
  const page = await signInAt('renderer/index.html', ['请输入账号', '请输入8-16位数字或字母组合'], loginPage)
  await click(page, '登录', 'button:enabled')
  const isKnown = () => page.waitForFunction(() => document.querySelector('nav h2')?.textContent === '小米')
  await isKnown()
  for (const answer of [loginPage, emptyRecord]) {
    const signedIn = control.disturb('users:profile', answer)
    await page.reload()
    await sees(page, '请检查您的系统时间和网络')
    // Checked while the profile request still gets the wrong answer, so the name must come from
    // what was kept from the earlier sign-in.
    await isKnown()
    signedIn()
  }
})

test('an SMS code, a link with a token, a clock that is wrong, a service that is away', async ({
  service,
  open,
}) => {
  const { control } = service
  const { first, codes, students } = control.areas.account
  // Set before the page opens, so the page meets a service 90 seconds ahead from its first request
  // on.
  control.setClockOffset(90_000)
  const page = await open('renderer/index.html', { errorsExpected: true })

  await splashGone(page)
  await press(page, '验证码登录')
  await see(page, '请输入手机号')
  await type(page, '请输入账号', '13911112222')
  await press(page, '获取验证码')
  await press(page, '我不是机器人')
  await see(page, '该手机号还没有注册')
  await type(page, '请输入账号', first.mobile)
  await press(page, '获取验证码')
  await press(page, '我不是机器人')
  await see(page, '59S')
  expect(control.received('verify_codes').at(-1)!.body).toMatchObject({ sms_type: 3 })
  await type(page, '请输入验证码', codes.sent.at(-1)!.code)
  await press(page, '登录')
  await page.waitForFunction(() => document.querySelector('nav h2')?.textContent === '小米')

  const ahead = await page.evaluate(() => {
    const { $tracker } = globalThis as unknown as {
      $tracker: { info(log: object): void; cacheLogs: { timestamp: number }[] }
    }
    $tracker.info({})
    return $tracker.cacheLogs.at(-1)!.timestamp - Date.now()
  })
  // The log entry must carry the service's time, not the computer's. An entry stamped 90,400 ms
  // ahead is off by 400 and passes; one with the local time is off by 90,000 and fails.
  expect(Math.abs(ahead - 90_000)).toBeLessThan(3000)

  const other = students.add({ mobile: '13700000000', password: 'other_one', name: '李雷', nickname: '雷雷' })
  const token = encodeURIComponent(control.sessions.start(other.id))
  await page.goto(`http://127.0.0.1/renderer/index.html?token=${token}&iswisdom=false#/home`)
  // The first pass checks the link itself, the second a reload. By then the token has left the
  // address, so the student must stay signed in without it. The link also replaces the student who
  // signed in before.
  for (const reload of [false, true]) {
    if (reload) await page.reload()
    await page.waitForFunction(() => document.querySelector('nav h2')?.textContent === '雷雷')
    expect(page.url()).not.toContain(token)
  }

  // The pattern matches any request path, so nothing gets an answer. It is never lifted, which is
  // why this comes last.
  control.disturb(/./, { cut: true })
  await page.reload()
  await see(page, '请检查您的系统时间和网络')
  await see(page, '刷新')
})
