/*
 * Leads one signed-in student through the portal into a class that has begun, and polls
 * `hardToUse` at each stop until it reports nothing. The text awaited before most checks shows
 * that the new view has come, since the old one might pass in its place.
 */
import type { Page } from 'puppeteer-core'
import { ideOf } from '#test/harness/class-ide'
import { hardToUse } from '#test/harness/hard-to-use'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

const isEasy = (page: Page) => expect.poll(() => hardToUse(page)).toEqual([])

const portalPages = [
  ['/myCreation', '我的创作'],
  ['/allCourses', '下载课件'],
  ['/userInfo', '个人信息'],
  ['/setting', '硬件加速'],
  ['/order/orderList', '待支付订单'],
  ['/helpDescription', '下载中心'],
] as const

test('pages are easy to read and to press', async ({ service, startApp }) => {
  const { account, lessons } = service.control.areas
  // A negative `startsIn` lies in the past: -60_000 milliseconds means the lesson began a minute
  // ago.
  lessons.set(account.first.id, [{ startsIn: -60_000, title: '小猫学走路' }])
  const app = await startApp({ screen: [1280, 800] })
  const main = await app.page('main')
  await sees(main, '密码登录')
  await isEasy(main)
  await signIn(main, service)
  await sees(main, '开课提醒')
  await isEasy(main)
  await main.locator('[role=dialog] [title="关闭"]').click()
  for (const [route, text] of portalPages) {
    // Changing only the hash keeps the document loaded, and with it the app's state.
    await main.evaluate(hash => void (location.hash = hash), route)
    await sees(main, text)
    await isEasy(main)
  }
  await main.evaluate(() => void (location.hash = '/home'))
  await click(main, '上课')

  const page = await app.page('class')
  await sees(page, '正式开始上课啦')
  await isEasy(page)
  await click(page, '确认')
  await ideOf(page)
  await click(page, '刷新')
  await sees(page, '刷新后项目将回到初始状态')
  await isEasy(page)
  await click(page, '取消')
  await isEasy(page)
})
