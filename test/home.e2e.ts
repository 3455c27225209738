/*
 * Plays a student's ways through the home page and the pages reached from it, against a local
 * service that belongs to the one test alone. A test first puts students, lessons or orders
 * straight into the service's areas, then opens the page and acts by its visible texts. The first
 * test runs the whole application, since it ends in the class window; the others open the built
 * page in a browser, mostly with a token laid into its storage. Functions answered by `disturb`
 * end that disturbance, so where they are called decides what the page can know at that moment.
 * One-time reads of the page come after a wait for something that shows it is ready.
 */
import type { Page } from 'puppeteer-core'
import { makeQuick, setClock } from '#test/harness/set-clock'
import { click, noDialog, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000
const day = 24 * 60 * minute

/** The page opens as that of a student who has signed in before. */
const signedIn = (token: string) => (page: Page) =>
  page.evaluateOnNewDocument(value => localStorage.setItem('token', JSON.stringify(value)), token)

test('a student leaves a lesson, finds it on the map and enters class', async ({ service, startApp }) => {
  // Noon, so that "today" does not end in the middle of the test.
  service.control.setClockOffset(new Date().setHours(12, 0, 0, 0) - Date.now())
  const { lessons, account } = service.control.areas
  // Start times count from the service's clock, which stands at noon: 50 minutes on is the "今天
  // 12:50" looked for below. It is also less than an hour away, which the warning about a lost
  // lesson needs. The second entry is kept, because its status and attendance are read again after
  // the page has acted.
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
  // This reads the buttons once and does not wait. It can do so because "取消请假" is already on the
  // page, so the card has changed by then.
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
  await noDialog(page)
  await page.locator('.place:nth-of-type(4) button').click()
  await sees(page, '还未解锁哦')
  // The message has appeared by now, so a dialog that opened in its place would be found here.
  expect(await page.$('[role=dialog]')).toBeNull()

  await page.locator('[title="返回"]').click()

  // However long the service thinks, the way back is free.
  const lost = service.control.disturb(/getBanners|v2.study_schedules/, { delay: Infinity })
  for (const hash of ['#/order', '#/currentSeries?id=1']) {
    await page.evaluate(to => (location.hash = to), hash)
    await page.locator('[role=status] [title="返回"]').click()
    await sees(page, '我的课程')
  }
  lost()
  await click(page, '上课')
  await app.page('class')
  // Exactly one request: a press that enters class twice fails here too.
  expect(service.control.received('enter_class')).toHaveLength(1)
  expect(today!.attended).toBeGreaterThan(0)
})

test('a student without lessons can ask for a trial lesson', async ({ service, open }) => {
  const { account } = service.control.areas
  const student = account.students.add({ mobile: '13900000001', password: 'abcd1234', name: '小花' })
  const token = service.control.sessions.start(student.id)
  // Both requests fail until `broken` is called, and failed requests write errors to the console,
  // hence `errorsExpected` below.
  const broken = service.control.disturb(/series_package.list|interesting_course_get/, { status: 500 })
  const page = await open('renderer/index.html', {
    errorsExpected: true,
    before: signedIn(token),
  })
  await sees(page, '数据加载出错啦！请点击刷新试试~')
  await sees(page, '欢迎来到塔沃米优王国')
  broken()
  await click(page, '刷新')
  await sees(page, '适合6-8岁')
  await sees(page, '快来开始你的编程之旅吧')
  await picture(page, 'home-without-lessons')
  await click(page, '立即领取')
  await sees(page, '领取成功')
  // The whole table is compared, so a second claim or one for another student would fail as well.
  expect(service.control.areas.lessons.tables.trials).toEqual([student.id])

  await click(page, '确定')
  await noDialog(page)
  await page.locator('::-p-text(适合6-8岁)').click()
  for (const heading of ['课程详情', '课程特色', '课程大纲']) await sees(page, heading)
  await page.evaluate(() => (location.hash = '#/allCourses'))
  await page.locator('::-p-text(L0.趣味启蒙)').click()
  await sees(page, '百万家长的首选')
})

test('the next child at the same computer sees nothing of the first, not even what comes late', async ({
  service,
  open,
}) => {
  const { lessons, account } = service.control.areas
  lessons.set(account.first.id, [{ startsIn: day, title: '太空大冒险' }], { title: '星际编程' })
  const next = { mobile: '13900000002', password: 'abcd1234', name: '小树', nickname: '小树' }
  account.students.add(next)
  const token = service.control.sessions.start(account.first.id)
  // Only the first such request is held. The second child's own request gets its answer at once,
  // while the first child's stays open across the change of login.
  const late = service.control.disturb('study_schedules/purchased', { delay: Infinity, times: 1 })
  // The service hears late of the end of the login as well, and still answers.
  service.control.disturb('student/logout', { delay: Infinity })
  // The token is written again before each new document. A reload after the logout would bring the
  // first child's token back, so the steps below move by the hash alone.
  const page = await open('renderer/index.html', {
    before: signedIn(token),
  })
  await sees(page, '小米')
  await page.evaluate(() => (location.hash = '#/setting'))
  await click(page, '退出登录')
  await signIn(page, service, next)
  await sees(page, '小树')
  await sees(page, '立即领取')
  // Listening starts before the answer is let go; otherwise it could pass unnoticed and the wait
  // would run out.
  const answer = page.waitForResponse(response => response.url().includes('purchased'))
  late()
  await answer
  // Going away and back draws the home page anew, so that late data which was stored but not yet
  // shown would come to light.
  await page.evaluate(() => (location.hash = '#/setting'))
  await sees(page, '退出登录')
  await page.evaluate(() => (location.hash = '#/home'))
  await sees(page, '立即领取')
  const text = await page.evaluate(() => document.body.innerText)
  // Keeps the words that were found, so a failure names what was left of the first child.
  expect(['太空大冒险', '星际编程', '小米'].filter(word => text.includes(word))).toEqual([])
})

test('a home page that is left open follows the clock', async ({ service, open }) => {
  const { control } = service
  const { lessons, account } = control.areas
  // What has to be added to the real time to make it noon: at 15:00 it is minus three hours.
  const noon = new Date().setHours(12, 0, 0, 0) - Date.now()
  control.setClockOffset(noon)
  lessons.set(account.first.id, [
    { startsIn: 61 * minute, title: '太空大冒险' },
    { startsIn: day + 61 * minute, title: '海底音乐会' },
  ])
  const token = service.control.sessions.start(account.first.id)
  const page = await open('renderer/index.html', {
    errorsExpected: true,
    // Both must be in place before the page's scripts run, as these may read the token and start
    // their timers at once.
    before: page => Promise.all([signedIn(token)(page), makeQuick(page)]),
  })
  const jump = (minutes: number) => setClock(page, minutes * minute)
  // Minutes count from the opening, not from the last call: `after(32)` following `after(2)` means
  // 12:32. The service's clock moves first, so that a page which notices the jump already gets the
  // new time from it.
  const after = (minutes: number) => {
    control.setClockOffset(noon + minutes * minute)
    return jump(minutes)
  }
  await sees(page, '请假')
  const buttons = () => page.$$eval('.card button', all => all.map(button => button.innerText.trim()))
  expect(await buttons()).not.toContain('上课')
  // The lesson starts at 13:01. At 12:00 it was 61 minutes away and had no button for class; at
  // 12:02 it is 59 minutes away.
  await after(2)
  await page.waitForFunction(
    () =>
      [...document.querySelectorAll('.card button')].some(button => button.textContent?.trim() === '上课'),
    { polling: 200 },
  )
  // The computer alone has another time.
  for (const wrong of [-24 * 60, 8 * 60]) {
    // Counted before the jump, so that the poll is met only by a request which follows it.
    const asked = control.received('/get_unix').length
    await jump(wrong)
    await expect.poll(() => control.received('/get_unix').length).toBeGreaterThan(asked)
    expect(await buttons()).toContain('上课')
  }
  // Now 12:32, 29 minutes before the lesson. This also takes back the eight hours by which the
  // page's clock was wrong.
  await after(32)
  await sees(page, '开课提醒')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await sees(page, '进入课堂')

  // The next day finds the page as it was left.
  const current = () => page.$eval('.card.current', card => card.textContent).catch(() => '')
  expect(await current()).toContain('太空大冒险')
  // 13:20, which is 19 minutes after the start and so beyond the ten that the message speaks of.
  await after(80)
  await click(page, '旷课', '.card span')
  await sees(page, '距离上课时间已经过了10分钟，您已旷课')
  // The first two requests for the new day fail, so the card can change only if the page keeps
  // asking.
  const away = control.disturb('study_schedules:current', { status: 500, times: 2 })
  await after(24 * 60)
  await expect.poll(current).toMatch(/今天 13:01.*海底音乐会/)
  away()
})

test('a first course stands on the open home page as soon as the phone has paid', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons, orders } = control.areas
  const { id } = account.students.add({ mobile: '13900000004', password: 'abcd1234', name: '小花' })
  const { orderNo } = orders.add(id, { name: '星际编程', requiredAmount: 1990 })
  const page = await open('renderer/index.html', { before: signedIn(control.sessions.start(id)) })
  await sees(page, '立即领取')
  await page.evaluate(() => (location.hash = '#/order/orderList?toBePaid=1'))
  await click(page, '我已阅读并同意', 'span')
  await page.waitForSelector('#qrcode canvas')
  await page.evaluate(() => (location.hash = '#/home'))
  await sees(page, '待支付订单哦~')
  // The course is there before the payment, so a page that looks as soon as it hears of the
  // payment finds it.
  lessons.set(id, [{ startsIn: day, title: '太空大冒险' }], { title: '星际编程' })
  orders.pay(orderNo)
  await sees(page, '我的课程')
  await click(page, '星际编程')
  await page.waitForFunction(() => !document.querySelector('nav .tip'))
})

test('an open home page shows what a teacher has given, and what a class window has saved', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, grantStars, homework, lessons, works } = control.areas
  const student = account.first.id
  const over = { status: 1, attended: 1, finished: 1 }
  const [lesson] = lessons.set(student, [{ ...over, startsIn: -7 * day, title: '小猫学走路' }])
  const task = { id: 41, course: lesson!.course, name: '送小猫回家' }
  homework.give({ ...task, scratch_url: `${origin}/lessons/samples/walk.sb3` })
  const page = await open('renderer/index.html', {
    errorsExpected: true,
    before: signedIn(control.sessions.start(student)),
  })
  const stars = () => page.$eval('.stars', shown => shown.textContent).catch(() => '')
  // The space in the pattern matters: " 30" also ends in 0, but does not match.
  await expect.poll(stars).toMatch(/ 0$/)
  grantStars(student, lesson!.course, 1, 30)
  // Stands for the child's return to the window; the page is not loaded again.
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await expect.poll(stars).toMatch(/ 30$/)

  // The card is older than the draft.
  works.works.push({
    id: 7,
    student,
    name: '送小猫回家',
    type: 'HOMEWORK',
    status: 'DRAFT',
    homework_id: 41,
  } as never)
  await click(page, '作业')
  await sees(page, '继续做作业')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await noDialog(page)
  // From here on the page cannot fetch the lessons anew, and a press on the homework must still
  // open something.
  const away = control.disturb(/student.study_schedules$/, { status: 500 })
  await click(page, '作业')
  await sees(page, '待完成')
  away()
})

test('a list that does not come says so, and comes when it is asked for again', async ({ service, open }) => {
  const { control } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  lessons.set(student, [{ startsIn: day, title: '小猫捉迷藏' }])
  const token = control.sessions.start(student)
  const page = await open('renderer/index.html', { errorsExpected: true })
  // Two ways to fail: an answer that succeeds but holds no list, and a plain error. In neither
  // case may the page claim that the list is empty, which is the text in `nothing`.
  for (const [route, request, answer, nothing] of [
    ['allCourses', '/purchased', { status: 200, body: {} }, '还没有课程哦'],
    ['order/orderList', '/getUserOrders', { status: 503 }, '您当前还没有购买过课时哦'],
  ] as const) {
    const silence = control.disturb(request, answer)
    // The second round's address differs from the first only in its hash, and going there directly
    // would not load a new document.
    await page.goto('about:blank')
    await page.goto(`http://127.0.0.1/renderer/index.html?token=${token}#/${route}`)
    await sees(page, '没有载入成功')
    await picture(page, `no-list-${route}`)
    expect(await page.evaluate(() => document.body.innerText)).not.toContain(nothing)
    // Ended before the press, so that the repeated request gets a proper answer.
    silence()
    await click(page, '重试')
    await page.waitForFunction(() => !document.body.innerText.includes('没有载入成功'))
  }
})
