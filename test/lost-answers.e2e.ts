/*
 * Checks what students see when an answer is refused, held back or lost on its way, or when there
 * is no network at all. Each test prepares students, lessons or orders in the service where it
 * needs them, disturbs an answer or the connection, and then reads the page. Where the page has to
 * notice a change made only in the service, `lookAgain` fires the focus event that makes it ask.
 * Pages opened with `before` start without a stored login.
 */
import type { Page } from 'puppeteer-core'
import { startCreating } from '#test/harness/home'
import { click, noDialog, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000
/** The tests of a file share a browser, and with it the login. */
const before = (page: Page) => page.evaluateOnNewDocument(() => localStorage.removeItem('token'))
/** What the pages ask anew when a student comes back to the window. */
const lookAgain = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')))

test('when a login ends, its questions end with it, and the next child signs in and gets to work', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  const brother = account.first.id
  lessons.set(brother, [{ startsIn: 90 * minute, title: '太空大冒险' }])
  const sister = { mobile: '13900000005', password: 'abcd1234', name: '小花', nickname: '花花' }
  const { id } = account.students.add(sister)
  lessons.set(id, [{ startsIn: 90 * minute, title: '海底音乐会' }])
  const app = await startApp({ errorsExpected: true })
  let page = await app.page('main')
  await signIn(page, service)
  await click(page, '请假')
  await sees(page, '确定请假？')

  // The login ends in the service alone. The open page learns of it from the next answer, while
  // the question about the leave is still on the screen.
  control.sessions.end(brother)
  await lookAgain(page)
  await sees(page, '密码登录')
  await noDialog(page)
  await signIn(page, service, sister)
  await sees(page, '花花')
  await sees(page, '海底音乐会')
  expect(control.received('ask_leave')).toEqual([])

  // The next start finds a login that has ended meanwhile, and so does its search for updates.
  const searches = () => control.received('check_upgrade').length
  // Counted from here because the first start has searched as well. If that makes 1, the restart
  // must bring it to 2, and the class window after the new login to 3.
  const known = searches()
  control.sessions.end(id)
  await app.restart()
  page = await app.page('main')
  await sees(page, '密码登录')
  await expect.poll(searches).toBe(known + 1)
  await signIn(page, service)
  await startCreating(page, '图形编程')
  await app.page('class')
  expect(searches()).toBe(known + 2)
})

test('a page that does not come without a network says so, and comes once there is one', async ({
  service,
  open,
}) => {
  const page = await open('renderer/index.html', { errorsExpected: true })
  await signIn(page, service)
  await sees(page, '欢迎来到塔沃米优王国')
  // The home page is loaded by now, so only what the next page needs is missing.
  await page.setOfflineMode(true)
  await click(page, '我的作品')
  await sees(page, '页面没有加载出来')
  await picture(page, 'page-missing')
  // Still none: it asks again.
  await click(page, '重试')
  await sees(page, '页面没有加载出来')
  await page.setOfflineMode(false)
  await click(page, '重试')
  await sees(page, '课程创作')

  const classClient = await open('static/web/index.html#/login', { errorsExpected: true })
  await sees(classClient, '账号注册')
  await classClient.setOfflineMode(true)
  await click(classClient, '账号注册')
  await sees(classClient, '页面没有加载出来')
  await classClient.setOfflineMode(false)
  await click(classClient, '重试')
  await classClient.waitForSelector('input[placeholder="请输入验证码"]')
})

test('who has left the login page is left alone; a payment made meanwhile shows', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, orders } = control.areas
  const known = { mobile: '13900000006', password: 'abcd1234', name: '小树' }
  const { id } = account.students.add(known)
  const { orderNo } = orders.add(id, { name: '机器人小达人', requiredAmount: 1990 })
  const page = await open('renderer/index.html', { before })
  // Only the first login is held back. The second one, sent to the same address further down, is
  // answered at once.
  const late = control.disturb(/student\/login$/, { delay: Infinity, times: 1 })
  await signIn(page, service, known)
  await page.waitForSelector('.login[aria-busy=true]')
  await picture(page, 'signing-in')
  await click(page, '账号注册')
  // Listening begins before `late()` lets the answer go, so it cannot slip by. By then the student
  // is on the registration page, and the answer must not carry them off.
  const answer = page.waitForResponse(reply => reply.url().endsWith('student/login'))
  await page.waitForSelector('input[placeholder^="用户昵称"]')
  late()
  await answer
  await click(page, '马上登录')
  await signIn(page, service, known)
  await sees(page, '待支付订单哦~')

  // A new hash changes the view without loading the document. A load would run `before` again and
  // throw the login away.
  await page.evaluate(() => (location.hash = '#/order'))
  await sees(page, '您的订单已生成')
  await page.keyboard.press('Escape')
  await noDialog(page)
  await sees(page, '暂无订单')
  orders.pay(orderNo)
  await lookAgain(page)
  await sees(page, '购买商品: 机器人小达人')
})

test('a leave counts although its answer was lost, and so does taking it back', async ({ service, open }) => {
  const { control } = service
  const { account, lessons } = control.areas
  const [lesson] = lessons.set(account.first.id, [{ startsIn: 90 * minute, title: '太空大冒险' }])
  const page = await open('renderer/index.html', { before, errorsExpected: true })
  await signIn(page, service)
  // Covers both asking for leave and taking it back, and stays in force to the end. The service
  // acts on each request, but the page never gets a whole answer.
  control.disturb(/(ask|cancel)_leave$/, { breakAfter: 0 })
  await click(page, '请假')
  await click(page, '确定')
  await sees(page, '请假成功')
  await click(page, '取消请假')
  await click(page, '确定')
  await sees(page, '成功取消请假')
  // Looks at the service's own lesson, since the messages on the page show only what the page
  // believes.
  expect(lesson!.status).toBe(10)

  // A leave that was refused shows the lesson as it is now.
  await click(page, '请假')
  // Moved into the past only after the page has opened its question. Earlier, the page might not
  // have offered the leave at all; now the service has to refuse it.
  lesson!.start = control.now() - minute
  await click(page, '确定')
  await sees(page, '请假失败')
  await page.waitForFunction(
    () =>
      ![...document.querySelectorAll('.card button')].some(
        ({ textContent }) => textContent?.trim() === '请假',
      ),
  )
  await picture(page, 'leave-refused')
})
