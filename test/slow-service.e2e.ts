/*
 * Runs the app and its pages against a service whose answers come late, fail or are held back, and
 * checks what the user sees and which requests went out. `control.disturb` spoils the answers to
 * one kind of request and returns a function that ends this; with an infinite delay, calling it
 * lets the held answer go. The tests therefore tend to look at the waiting state first, then
 * release, then look at the outcome.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { click, noDialog, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000

test('without an answer about the lessons the editors open all the same, and attendance is true', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { lessons, account } = control.areas
  // Puts the service's clock at noon today, so that a lesson nine hours ahead is at 21:00 today
  // whatever the hour of the run.
  control.setClockOffset(new Date().setHours(12, 0, 0, 0) - Date.now())
  const [lesson] = lessons.set(account.first.id, [{ startsIn: 9 * 60 * minute, title: '太空大冒险' }])
  const away = control.disturb('study_schedules:current', { status: 500 })
  const check = control.disturb('check_upgrade', { delay: Infinity })
  const app = await startApp({ errorsExpected: true })
  const page = await app.page('main')
  await signIn(page, service)
  await sees(page, '数据加载出错啦')
  await expect.poll(() => control.received('check_upgrade').length).toBe(1)

  away()
  await click(page, '刷新')
  await sees(page, '今天 21:00')
  lesson!.start = control.now() + 50 * minute
  await page.evaluate(() => (location.hash = '#/setting'))
  await sees(page, '退出登录')
  // This start is no installation that could be replaced.
  expect(await page.evaluate(() => document.body.innerText)).not.toContain('更新最新的Vu')
  await page.locator('[title="返回"]').click()
  await click(page, '上课')
  await sees(page, '检测更新中，请稍后再试')
  // Nine hours away again before the check is released: its end makes the app ask for the lessons
  // once more, and a near one would bring up the reminder.
  lesson!.start = control.now() + 9 * 60 * minute
  const asked = control.received('study_schedules:current').length
  check()
  // The reminder has looked, and the lesson is hours away.
  await expect.poll(() => control.received('study_schedules:current').length).toBe(asked + 1)
  expect([control.received('enter_class').length, await page.$('[role=dialog]')]).toEqual([0, null])

  await click(page, '上课')
  await app.page('class')
  await expect.poll(() => control.received('enter_class').length).toBe(1)
  // The browser profile in the app's folder must say that no passwords are offered to be saved.
  const preferences = JSON.parse(readFileSync(join(app.folder, 'browser/Default/Preferences'), 'utf8'))
  expect(preferences).toMatchObject({
    credentials_enable_service: false,
    profile: { password_manager_enabled: false },
  })
})

test('a search for updates that fails keeps no child from its lesson', async ({ service, startApp }) => {
  const { control } = service
  control.areas.lessons.set(control.areas.account.first.id, [{ startsIn: 50 * minute, title: '太空大冒险' }])
  // Stays in force for the whole test, so trying again fails as well.
  control.disturb('check_upgrade', { status: 500 })
  const app = await startApp({ errorsExpected: true })
  const page = await app.page('main')
  await signIn(page, service)
  await sees(page, '检测更新异常，请点击重试！')
  await click(page, '确定')
  await sees(page, '开课提醒')
  // Nor does it begin anew for the next one who signs in.
  await page.locator('[role=dialog] [title="关闭"]').click()
  await page.evaluate(() => (location.hash = '#/setting'))
  await click(page, '退出登录')
  await signIn(page, service)
  await click(page, '进入课堂', '[role=dialog] button')
  await sees(await app.page('class'), '准备上课')
  // Counted after the second sign-in, which must not have added a request.
  expect(control.received('check_upgrade')).toHaveLength(2)
})

test('profile and orders wait for the student, and say when there is no answer', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, orders } = control.areas
  const known = {
    name: '小花',
    nickname: '花花',
    bio: '我爱编程',
    birthday: '2016-05-01',
    avatar_url: 'about:blank',
  }
  const { id } = account.students.add({ mobile: '13900000003', password: 'abcd1234', ...known })
  orders.pay(orders.add(id, { name: '图形编程', requiredAmount: 1990 }).orderNo)
  const token = control.sessions.start(id)
  let late = control.disturb('users:profile', { delay: Infinity })
  const page = await open('renderer/index.html#/userInfo', {
    errorsExpected: true,
    // Runs before the page's own scripts and again at every reload, so the session is there from
    // the start.
    before: page =>
      page.evaluateOnNewDocument(value => localStorage.setItem('token', JSON.stringify(value)), token),
  })
  const saves = () => page.$$eval('button', all => all.some(button => button.innerText.trim() === '保存'))
  await sees(page, '个人设置')
  expect(await saves()).toBe(false)
  late()
  await click(page, '保存')
  await sees(page, '保存成功')
  // Saving the untouched form must send back each of these fields as it came.
  expect(account.students.get(id)).toMatchObject(known)

  // The tablet has changed the name since: the next save must not take that back.
  account.students.edit(id, { nickname: '小花花' })
  await page.evaluate(() => (location.hash = '#/setting'))
  await sees(page, '退出登录')
  await page.evaluate(() => (location.hash = '#/userInfo'))
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('[placeholder=请输入昵称]')?.value === '小花花',
  )

  const away = control.disturb('users:profile', { status: 500 })
  await page.reload()
  await sees(page, '没有载入成功')
  await picture(page, 'profile-away')
  expect(await saves()).toBe(false)
  away()
  await click(page, '重试')
  await sees(page, '账号信息')

  late = control.disturb('users:profile', { delay: Infinity })
  const lists = control.disturb('getUserOrders', { status: 500 })
  await page.evaluate(() => (location.hash = '#/order/orderList'))
  await page.reload()
  await sees(page, '课时订单')
  // The list is asked for by the student's id, which is unknown until the profile has come.
  expect(control.received('getUserOrders')).toEqual([])
  late()
  await sees(page, '没有载入成功')
  await picture(page, 'orders-away')
  expect(await page.evaluate(() => document.body.innerText)).not.toContain('还没有购买过课时')
  lists()
  await click(page, '重试')
  await sees(page, '订单编号')
  for (const { body } of control.received('getUserOrders')) expect(body).toMatchObject({ userId: id })

  // With the one from above these are seven orders. The newest stands on the first page and the
  // oldest is looked for on the third, which fits three to a page: 3 + 3 + 1.
  for (const name of ['一', '二', '三', '四', '五', '六']) orders.pay(orders.add(id, { name }).orderNo)
  await page.reload()
  await sees(page, '购买商品：六')
  // Holds only the answer for page 2; page 3, asked for afterwards, overtakes it.
  const secondPage = control.disturb('getUserOrders', { delay: Infinity, times: 1 })
  await click(page, '2')
  await click(page, '3')
  await sees(page, '购买商品：图形编程')
  // The wait has to begin before the release, or the answer could pass unnoticed.
  const answer = page.waitForResponse(reply => reply.url().includes('getUserOrders'))
  secondPage()
  await answer
  // Leaves the page time to show the late answer, in case it would replace page 3.
  await page.evaluate(() => new Promise(done => setTimeout(done, 100)))
  expect(await page.evaluate(() => document.body.innerText)).toContain('购买商品：图形编程')

  // The question whether to try again goes with its page.
  control.sessions.end(id)
  await page.evaluate(() => (location.hash = '#/order'))
  await sees(page, '忘记密码')
  await noDialog(page)
})
