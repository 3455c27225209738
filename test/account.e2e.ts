/*
 * Leads one family through its whole account against a simulated service: the school's first
 * password, registration, profile and avatar, two payments, a new password, a download and a
 * setting that restarts the application. It is a single test because the stretches build on each
 * other: the registered student owns the orders, and the later steps need its login. Steps act
 * through visible texts, while `service.control` supplies data, delays replies and shows what the
 * service has received.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { onTestFinished } from 'vitest'
import { waitFor } from '#test/harness/app'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * The locator waits for the field, so callers need no wait of their own after a change of page.
 */
const fill = (page: Page, placeholder: string, text: string) =>
  page.locator(`input[placeholder="${placeholder}"]`).fill(text)
/**
 * Passes at once when the element has not appeared yet, so it proves something only after the
 * element was seen.
 */
const gone = (page: Page, selector: string) =>
  page.waitForFunction(wanted => !document.querySelector(wanted), {}, selector)

/** A picture whose left half is transparent, and the right one red. */
async function halfTransparent(page: Page, file: string): Promise<string> {
  // A new canvas is transparent; only x from 150 to 299 is painted. The default PNG format keeps
  // the transparency.
  const data = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 200 })
    const context = canvas.getContext('2d')!
    context.fillStyle = '#f00'
    context.fillRect(150, 0, 150, 200)
    return canvas.toDataURL().split(',')[1]!
  })
  writeFileSync(file, Buffer.from(data, 'base64'))
  return file
}

/** Size of a picture, and its colours left and right of the middle. */
async function look(page: Page, address: string) {
  // Fetched here and handed over as data: a picture from another origin would taint the canvas,
  // and `getImageData` would throw.
  const content = Buffer.from(await (await fetch(address)).arrayBuffer()).toString('base64')
  return page.evaluate(async data => {
    const image = Object.assign(new Image(), { src: `data:image/jpeg;base64,${data}` })
    await image.decode()
    const { width, height } = image
    const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
    context.drawImage(image, 0, 0)
    // Sixteenths swallow small compression errors: 255 and 250 both give 16, 0 and 5 both give 0.
    const colour = (x: number) =>
      [...context.getImageData(x, height / 2, 1, 1).data].map(part => Math.round(part / 16)).join()
    return { width, height, left: colour(20), right: colour(width - 20) }
  }, content)
}

test('a family registers, fills in its profile, pays two orders and changes settings', async ({
  service,
  startApp,
}) => {
  const { students, codes } = service.control.areas.account
  const { orders } = service.control.areas
  const known = { mobile: '13712345678', password: '12345678', nickname: '雷雷', name: '李雷' }
  students.add({ ...known, update_default_passwd: 1 })
  // Downloads go below the home folder.
  const home = mkdtempSync(join(tmpdir(), 'tavomi-home-'))
  // Registered before the application starts, so the folder goes even when the start fails.
  onTestFinished(() => rmSync(home, { recursive: true, force: true }))
  const app = await startApp({ environment: { HOME: home } })
  const page = await app.page('main')

  // The first password is the school's: the reminder leads to a better one.
  await signIn(page, service, known)
  await click(page, '去修改')
  await sees(page, '您的原密码为手机后8位')
  await page.evaluate(() => location.reload())
  await gone(page, '.hint')
  await sees(page, '确认新密码')
  // Looked at again now that the form is back, because the wait for the hint's absence also passes
  // on a page that is still loading.
  expect(await page.$('.hint')).toBeNull()
  await page.evaluate(() => (location.hash = '#/setting'))
  await click(page, '退出登录')

  await click(page, '账号注册')
  const student = { mobile: '13912345678', password: 'starry_1' }
  await fill(page, '用户昵称(2-10个字符)', '小星星')
  await fill(page, '请输入手机号', student.mobile)
  await click(page, '获取验证码')
  await click(page, '我不是机器人')
  await sees(page, '59S')
  // The countdown seen above shows that a code was requested, so the last one sent is this
  // student's.
  await fill(page, '请输入验证码', codes.sent.at(-1)!.code)
  await fill(page, '请输入8-16位数字或字母组合', student.password)
  await fill(page, '请再次输入密码', student.password)
  await click(page, '注册', 'button:enabled')
  await sees(page, '注册成功')
  await sees(page, '验证码登录')
  const { id } = students.byMobile(student.mobile)!
  // Added between registration and sign-in: the orders need the new id, and the reminder is
  // expected right after the login.
  for (const name of ['图形编程进阶', '机器人小达人']) orders.add(id, { name, requiredAmount: 1990 })

  await signIn(page, service, student)
  await fill(page, '请填写学生的真实中文姓名', '王星')
  await click(page, '确定')
  await gone(page, '[role=dialog]')
  await sees(page, '待支付订单哦~')

  await page.locator('nav .avatar').click()
  await page.locator('.el-date-editor input').click()
  await click(page, '1', '.el-date-table .available')
  // The calendar's month depends on today, so the value is read back; only the day is known to be
  // 01.
  const birthday = await page.$eval('.el-date-editor input', input => (input as HTMLInputElement).value)
  const chooser = (await page.waitForSelector('input[type=file]'))!
  const file = await halfTransparent(page, join(app.folder, 'half.png'))
  // An upload that was called off changes nothing when it ends.
  const late = service.control.disturb('student/upload', { delay: Infinity })
  // Set up before the upload begins, so the reply cannot be missed. The service holds it until
  // `late()` is called.
  const ended = page.waitForResponse(reply => reply.url().includes('student/upload'))
  await chooser.uploadFile(file)
  await page.waitForSelector('.cropper-crop-box')
  await click(page, '确认')
  await click(page, '取消')
  await gone(page, '.cropper-crop-box')
  late()
  await ended
  await chooser.uploadFile(file)
  await page.waitForSelector('.cropper-crop-box')
  // The cancelled upload has been answered by now, and the second one is not confirmed yet: no
  // avatar may be stored.
  expect(students.get(id)!.avatar_url).toBeFalsy()
  await click(page, '确认')
  const avatar_url = await waitFor('the saved avatar', () => students.get(id)!.avatar_url)
  await page.waitForSelector(`[title="更换头像"] img[src="${avatar_url}"]`)
  expect(students.get(id)!.birthday).toBe(birthday)
  expect(birthday).toMatch(/^\d{4}-\d\d-01$/)
  // The 300 by 200 picture is cropped to a square, and its transparent half comes out as opaque
  // white, not black.
  expect(await look(page, avatar_url)).toEqual({
    width: 200,
    height: 200,
    left: '16,16,16,16',
    right: '16,0,0,16',
  })
  await picture(page, 'profile')
  await page.locator('[title="返回"]').click()
  await page.waitForSelector(`nav .avatar img[src="${avatar_url}"]`)

  await page.locator('nav .avatar').click()
  await click(page, '修改')
  await fill(page, '请输入8-16位原密码', student.password)
  await fill(page, '请输入8-16位新密码', 'moony_12')
  await fill(page, '请再次输入8-16位新密码', 'moony_12')
  await click(page, '确认修改')
  await sees(page, '修改密码成功')
  await signIn(page, service, { ...student, password: 'moony_12' })

  await page.locator('nav .order').click()
  await sees(page, '您的订单已生成')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await click(page, '待支付订单>')
  // The agreement opens in a page of its own, which must not ask for the profile; the count is
  // compared once that page is closed.
  const profiles = service.control.received('users:profile').length
  await click(page, '《塔沃米优课程服务协议》')
  const agreement = await page.browser().waitForTarget(target => target.url().endsWith('#/serviceProtocol'))
  await sees((await agreement.page())!, '塔沃米优用户服务协议')
  await (await agreement.page())!.close()
  expect(service.control.received('users:profile')).toHaveLength(profiles)
  const codesSeen = new Set<string>()
  const payments = () => service.control.received('createWechatPay').length
  for (const [index, name] of ['机器人小达人', '图形编程进阶'].entries()) {
    await sees(page, name)
    // Nothing is paid that nobody has agreed to.
    await page.waitForSelector('input[type=checkbox]:not(:checked)')
    // Expects 0 in the first round and 1 in the second: showing the next order must not create a
    // payment before its box is ticked.
    expect(payments()).toBe(index)
    await page.locator('input[type=checkbox]').click()
    await page.waitForSelector('#qrcode canvas')
    // Both pictures are kept to prove at the end that the second order got a code of its own.
    codesSeen.add(await page.$eval('#qrcode canvas', canvas => (canvas as HTMLCanvasElement).toDataURL()))
    await picture(page, 'payment')
    // Paid on the service's side alone; the page has to find out by itself.
    orders.pay(orders.of(id).find(order => order.name === name)!.orderNo)
    await sees(page, '支付成功')
    await click(page, '确认')
    await gone(page, '[role=dialog]')
  }
  expect(codesSeen.size).toBe(2)
  expect(payments()).toBe(2)
  await sees(page, '您当前没有待支付的订单哦')
  await page.locator('[title="返回"]').click()
  await sees(page, '总课时')
  await page.locator('[title="返回"]').click()
  await sees(page, '欢迎来到塔沃米优王国')
  await gone(page, 'nav .tip')

  await click(page, '帮助')
  await page.evaluate(() => {
    // Only the first bracketed part, the platform, is replaced, so the download centre takes this
    // page for one on Windows.
    const userAgent = navigator.userAgent.replace(/\(.*?\)/, '(Windows NT 10.0; Win64; x64)')
    Object.defineProperty(navigator, 'userAgent', { value: userAgent })
  })
  await click(page, '下载中心')
  await click(page, '立即下载')
  await sees(page, '下载完成')
  expect(existsSync(join(home, 'Downloads/ChromeStandaloneSetup.exe'))).toBe(true)
  await page.locator('[title="返回"]').click()

  await click(page, '设置')
  await page.locator('[aria-label="硬件加速"]').click()
  // The browser may have gone before it answers.
  await click(page, '确定').catch(() => {})
  const commandLine = async () => {
    // Asks for the page anew on each call, since the restart ends the browser behind the old one.
    const browser = (await app.page('main')).browser()
    const session = await browser.target().createCDPSession()
    return (await session.send('SystemInfo.getInfo')).commandLine
  }
  // A failed query during the restart counts as an empty line and is tried again. The space after
  // the flag keeps longer flags with the same beginning from matching.
  await waitFor('the restart', async () => (await commandLine().catch(() => ''))!.includes('--disable-gpu '))
  expect(await commandLine()).toContain('--enable-unsafe-swiftshader')
  const again = await app.page('main')
  await click(again, '设置')
  await again.locator('[aria-label="视频硬解码"]').click()
  await sees(again, '请先开启硬件加速')
  expect(await again.$('[role=dialog]')).toBeNull()
  // The refused switch has left the earlier choice in the saved settings.
  expect(JSON.parse(readFileSync(join(app.folder, 'config.json'), 'utf8')).setting.disableHardware).toBe(true)
})
