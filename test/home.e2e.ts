import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000
const day = 24 * 60 * minute

test('a student leaves a lesson, finds it on the map and enters class', async ({ service, startApp }) => {
  // Noon, so that "today" does not end in the middle of the test.
  service.control.setClockOffset(new Date().setHours(12, 0, 0, 0) - Date.now())
  const { lessons, account } = service.control.areas
  const [, today] = lessons.set(account.first.id, [
    { startsIn: -7 * day, title: '小猫学走路', status: 1, attended: 1, finished: 1 },
    { startsIn: 50 * minute, title: '太空大冒险' },
    { startsIn: 7 * day, title: '海底音乐会' },
    { startsIn: 15 * day, title: '勇闯迷宫' },
  ])

  const app = await startApp()
  const page = await app.page('main')
  await signIn(page, service)
  await sees(page, '《太空大冒险》')
  await sees(page, '开课提醒')
  await page.locator('[role=dialog] [title="关闭"]').click()
  for (const text of ['我的课程', '已完课', '今天 12:50', '下次要上']) await sees(page, text)
  await picture(page, 'home')

  await click(page, '请假')
  await sees(page, '距离上课时间不足一小时，请假将会扣课次，依然确认请假吗？')
  await click(page, '确定')
  await sees(page, '请假成功')
  await sees(page, '取消请假')
  expect(today!.status).toBe(6)
  expect(await page.$$eval('button', all => all.some(button => button.innerText.trim() === '上课'))).toBe(
    false,
  )
  await click(page, '取消请假')
  await sees(page, '确定取消请假吗？')
  await click(page, '确定')
  await sees(page, '成功取消请假')

  await click(page, '图形编程启蒙')
  await page.locator('li:nth-child(2) button').click()
  await page.waitForFunction(() => document.title === '本期课程')
  await page.waitForSelector('[role=dialog] .actions')
  await picture(page, 'series-map')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await page.waitForFunction(() => !document.querySelector('[role=dialog]'))
  await page.locator('.place:nth-of-type(4) button').click()
  await sees(page, '还未解锁哦')
  expect(await page.$('[role=dialog]')).toBeNull()

  await page.locator('[title="返回"]').click()
  await click(page, '上课')
  await app.page('class')
  expect(service.control.received('enter_class')).toHaveLength(1)
  expect(today!.attended).toBeGreaterThan(0)
})
