/*
 * Plays a student's time after class in the running app: a lesson is watched again, homework done
 * and marked, a report read, an exercise solved. The first test is one long story in which later
 * steps need what earlier ones left, and it changes the service's data on the way. The second
 * measures parts in a window of fixed size, and the third lets requests fail and tries them again.
 * The helpers at the end wait for a state of the page, not for a span of time, so a step that
 * opens something has to come before the one that reads it.
 */
import type { Frame, Page } from 'puppeteer-core'
import QRCode from 'qrcode'
import { exerciseFrame } from '#common/review-bridge'
import type { WorkPlayer } from '#common/school/work-player'
import { abilityNames } from '#renderer/learning/report/evaluation'
import { bringEarlierLesson } from '#service/earlier-lesson'
import { pressClose, type TestApp, waitFor } from '#test/harness/app'
import { ideOf } from '#test/harness/class-ide'
import { press } from '#test/harness/menu-bar'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * In milliseconds, 24 * 60 * 60,000 = 86,400,000. A negative multiple as startsIn puts a lesson in
 * the past.
 */
const day = 24 * 60 * 60_000

test('a lesson is seen again, its homework done and marked, its report read and its exercise solved', async ({
  service,
  startApp,
}) => {
  const { control, origin } = service
  const { account, homework, lessons, works } = control.areas
  const student = account.first.id
  const over = { status: 1, attended: 1, finished: 1 }
  // The destructuring skips the first lesson and keeps the second, to which homework and report
  // belong. The first one carries the exercise and gets its turn at the end of the test.
  const [, lesson] = lessons.set(student, [
    {
      ...over,
      startsIn: -14 * day,
      title: '太空大冒险',
      courseFields: {
        type: 11,
        videos: [{ id: 2, type: 'MAIN', pauses: [{ pause_time: '0:03' }] }],
        // Another host than that of our own pages.
        questions: [{ id: 1, file_url: `${origin.replace('127.0.0.1', 'localhost')}/lessons/exercise.html` }],
      },
    },
    {
      ...over,
      startsIn: -7 * day,
      title: '小猫学走路',
      courseFields: { videos: [{ id: 1, type: 'MAIN', name: '小猫学走路' }] },
      slides: [1, 2, 3].map(number => `/lessons/pictures/任务 第${number}页.svg`),
    },
  ])
  // The ids become 41, 42 and 43. For the first the condition adds a video; for the others it
  // yields false, which spreads to nothing.
  for (const [index, name] of ['送小猫回家', '小猫去散步', '小猫赛跑'].entries())
    homework.give({
      id: 41 + index,
      course: lesson!.course,
      name,
      scratch_url: `${origin}/lessons/samples/walk.sb3`,
      cover_url: `/lessons/pictures/homework-${index}.svg`,
      ...(index === 0 && { video_url: `${origin}/media/lesson.mp4` }),
    })

  const app = await startApp()
  let page = await app.page('main')
  await signIn(page, service)

  await click(page, '复习')
  await plays(page)
  await picture(page, 'review-video')
  await click(page, '图片')
  await sees(page, '1/3')
  await click(page, '下一页')
  await sees(page, '2/3')
  await picture(page, 'review-pictures')
  // The video element is still in the page while the pictures show. Its second is kept so that the
  // wait after the way back ends only once the film has gone on from there; one set back to zero
  // would not pass at once.
  const second = await page.$eval('video', video => video.currentTime)
  await click(page, '视频')
  await plays(page, second)
  await page.locator('[title="返回"]').click()

  // The homework's video waits for the guide, and leads to the homework.
  await click(page, '作业')
  await sees(page, '小猫赛跑')
  // The first homework has a badge and a button that can be pressed; the other two have no badge,
  // and their buttons are locked.
  expect(await cards(page)).toEqual(['待完成 做作业', '(做作业)', '(做作业)'])
  await picture(page, 'homework-new')
  await click(page, '做作业')
  await sees(page, '先看完视频，再点这里做作业哦！')
  // Above 1 the browser has data for the current moment, so the picture shows a frame of the film.
  // It also gives the check for a standing video its meaning: there is something to play, yet
  // nothing has started.
  await page.waitForFunction(() => document.querySelector('video')!.readyState > 1)
  await picture(page, 'homework-video')
  expect(await page.$eval('video', video => [video.paused, video.currentTime])).toEqual([true, 0])
  await click(page, '先看完视频，再点这里做作业哦！', 'p')
  await plays(page)
  await click(page, '打开作业')
  await handIn(app)
  // The way led through the class window, so the main page is looked up again, and the steps from
  // here on use this handle.
  page = await app.page('main')
  await click(page, '作业')
  await sees(page, '批改中')
  // Handing in the first homework unlocks the second, while the third stays locked.
  expect(await cards(page)).toEqual(['批改中 (批改中)', '待完成 做作业', '(做作业)'])

  const [work] = works.works
  // The image address holds no picture, so a handler that was let through would run and set a
  // global. The look for that name in globalThis further down tells whether it did.
  homework.mark(work!, {
    level: 'A',
    remark: '<b>走得真稳！</b><img src="data:," onerror="attacked = true">',
  })
  const report = homework.report(lesson!, {
    work: work!.id,
    fields: [{ name: '任务完成情况', tags: ['首次独立完成'] }],
    skill_points: [{ name: '坐标', type: 'math', score: 3, remark: '会用坐标' }],
    remark: '<p>今天很专心！</p>',
  })
  // Marks, report and this address are set straight in the service, and the reload that follows
  // makes the page ask again.
  work!.scratch_url = `${origin}/lessons/samples/walked.sb3`
  await page.reload()
  await click(page, '作业')
  await sees(page, '作业批改结果')
  expect((await cards(page))[0]).toBe('A 作业批改结果 重做作业 查看项目')
  await picture(page, 'homework-marked')
  await click(page, '作业批改结果')
  await sees(page, '走得真稳！')
  await picture(page, 'homework-result')
  expect(await page.evaluate(() => 'attacked' in globalThis)).toBe(false)
  // The browser itself says so in the console.
  await expect.poll(() => app.errors.splice(0)).toEqual([expect.stringContaining('inline event handler')])
  // Two layers lie on each other, the result over the list of homework, and one call takes off the
  // upper one.
  await closeDialog(page)
  await closeDialog(page)

  await click(page, '课程报告')
  await sees(page, '今天很专心！')
  // The two charts have to be drawn before the picture is taken.
  await page.waitForFunction(() => document.querySelectorAll('[role=img] canvas').length === 2)
  await picture(page, 'report')
  await expectQrCode(page, `${origin}/h5/parent_client/#/CheckCourseReport?id=${report.id}`)
  await page.$eval('[aria-label="能力雷达图"]', chart => chart.scrollIntoView())
  await picture(page, 'report-charts')
  await runWork(page)
  await closeDialog(page)

  await click(page, '图形编程启蒙')
  await page.locator('li:nth-child(1) button').click()
  // The home page, which is on its way out, has such a button too.
  await click(page, '复习', '[role=dialog] button')
  await solveExercise(page)
})

test('films and report fit the window of a small laptop', async ({ service, app }) => {
  await bringEarlierLesson(service)
  const page = await app.page('main')
  await signIn(page, service)
  // This is the size of the page without the window's frame, which is why the lower edges below
  // are held against 697.
  await resize(page, 1366, 697)
  /** Width and lower edge of a part, in pixels of the window. */
  const box = async (selector: string) => {
    const { y, width, height } = (await (await page.waitForSelector(selector, {
      visible: true,
    }))!.boundingBox())!
    return { width, bottom: y + height }
  }

  await click(page, '复习')
  await plays(page)
  expect((await box('video')).width).toBeGreaterThan(780)
  expect((await box('.player')).bottom).toBeLessThan(697)
  await page.locator('[title="返回"]').click()

  await click(page, '课程报告')
  const chart = await page.waitForSelector('[aria-label="能力对比图"]:has(canvas)')
  await chart!.scrollIntoView()
  const { x, y, width, height } = (await chart!.boundingBox())!
  const told = () => chart!.evaluate(element => (element as HTMLElement).innerText.split('\n')[0])
  // The pointer stops at 0.16, 0.34, 0.52, 0.70 and 0.88 of the width. On a chart 500 pixels wide
  // that is 80, 170, 260, 350 and 440 pixels from its left edge.
  for (const [index, name] of abilityNames.entries()) {
    // Each has a fifth of the chart, but for the numbers at its side.
    await page.mouse.move(x + width * (0.16 + 0.18 * index), y + height / 2)
    await expect.poll(told).toBe(name)
  }
  await closeDialog(page)

  await click(page, '图形编程启蒙')
  await page.locator('li:nth-child(2) button').click()
  await click(page, '复习', '[role=dialog] button')
  await plays(page)
  const review = await box('.box')
  expect(review.width).toBeGreaterThan(900)
  expect(review.bottom).toBeLessThan(697)
})

test('what does not load says so, and comes when it is asked for again', async ({ service, open }) => {
  const { control } = service
  await bringEarlierLesson(service)
  // The session is started in the service and its token goes into the address, so this test needs
  // no sign-in.
  const token = control.sessions.start(control.areas.account.first.id)
  const page = await open(`renderer/index.html?token=${token}`, { errorsExpected: true })
  // Disturbs the path before the act, so that the very first request meets the 503, and restores
  // it only once the words are seen. The next press then gets an answer, unless another call of
  // this helper disturbs it.
  const failing = async (path: string | RegExp, act: () => Promise<void>, words: string) => {
    const restore = control.disturb(path, { status: 503 })
    await act()
    await sees(page, words)
    restore()
  }

  // Three stages of one way fail in turn. Without courseware the button has to be pressed again;
  // without the video's address there is a refresh; and that refresh brings the address, but not
  // the film.
  await failing('getCourseware', () => click(page, '复习'), '拉取信息失败，请重试')
  await failing('video_url', () => click(page, '复习'), '数据加载出错啦！请点击刷新试试~')
  await failing('lesson.mp4', () => click(page, '刷新'), '播放失败,点击重试')
  await picture(page, 'review-failed')
  await click(page, '播放失败,点击重试')
  await plays(page)
  await click(page, '图片')
  await failing('lessons/pictures', () => click(page, '下一页'), '数据加载出错啦！请点击刷新试试~')
  await click(page, '刷新')
  await page.waitForSelector('[alt="第2页"]', { visible: true })
  // Pressed twice it still leads to the page before.
  await page.$eval('[title="返回"]', back => {
    // The loop runs inside the page, so no round trip lies between the two clicks.
    for (let press = 0; press < 2; press += 1) (back as HTMLElement).click()
  })
  await sees(page, '课程报告')

  await failing('user_course_reports', () => click(page, '课程报告'), '数据加载出错啦！请点击刷新试试~')
  await picture(page, 'report-failed')
  await click(page, '刷新')
  await sees(page, '点击事件')
  await closeDialog(page)

  // Closed while it loads, the report holds up no other button.
  const late = control.disturb('user_course_reports', { delay: Infinity })
  await click(page, '课程报告')
  await closeDialog(page)
  await click(page, '作业')
  // The held answer is let go after the report was closed and the homework opened, so it arrives
  // for a dialog that is gone.
  late()
  await failing('corrections', () => click(page, '作业批改结果'), '加载数据异常，请重试')
  await click(page, '作业批改结果')
  await sees(page, '真好听')
})

/** Gives the page this size, whatever frame its window has. */
async function resize(page: Page, width: number, height: number) {
  const client = await page.createCDPSession()
  const { windowId, bounds } = await client.send('Browser.getWindowForTarget')
  const [innerWidth, innerHeight] = await page.evaluate(() => [globalThis.innerWidth, globalThis.innerHeight])
  // What the frame takes, outer less inner size, is added to the wanted size. With 1382 outside,
  // 1370 inside and 1366 wanted, the window gets 1382 + 1366 - 1370 = 1378.
  const wider = bounds.width! + width - innerWidth!
  const higher = bounds.height! + height - innerHeight!
  await client.send('Browser.setWindowBounds', { windowId, bounds: { width: wider, height: higher } })
  await page.waitForFunction(wanted => globalThis.innerWidth === wanted, {}, width)
}

/** Waits until the page's video has moved on from this second. */
async function plays(page: Page, from = 0) {
  await page.waitForFunction(
    start => {
      const video = document.querySelector('video')
      // While there is no video this gives null, and the wait goes on. With a start of 0, a film
      // that plays but still stands at its first moment does not count either.
      return video && !video.paused && video.currentTime > start
    },
    { polling: 100 },
    from,
  )
}

/** Badge and buttons of each homework; what cannot be pressed stands in brackets. */
const cards = (page: Page) =>
  page.$$eval('[role=dialog] article', all =>
    all.map(card =>
      [...card.querySelectorAll<HTMLElement>('.top span, button')]
        .map(part => (part.matches(':disabled') ? `(${part.innerText.trim()})` : part.innerText.trim()))
        .join(' '),
    ),
  )

/**
 * Closes the uppermost dialog. The dialogs are counted before the click, since the wait ends when
 * there are fewer than that.
 */
async function closeDialog(page: Page) {
  const open = await page.$$eval('[role=dialog]', all => all.length)
  await page.evaluate(() => {
    const layers = [...document.querySelectorAll<HTMLElement>('.layer.shown')]
    // The highest z-index comes last. The sort is stable, so of two equal layers the later one in
    // the document is taken.
    const top = layers.toSorted((a, b) => Number(a.style.zIndex) - Number(b.style.zIndex)).at(-1)!
    top.querySelector<HTMLElement>('[title="关闭"]')!.click()
  })
  await page.waitForFunction(before => document.querySelectorAll('[role=dialog]').length < before, {}, open)
}

/**
 * Hands in the homework and closes its window. The homework's buttons lie in the IDE and are
 * pressed there, while the question on closing is answered in the window around it.
 */
async function handIn(app: TestApp) {
  const window = await app.page('class')
  const ide = await ideOf(window)
  await sees(ide, '小猫')
  await press(ide, '提交作业')
  await press(ide, '提交')
  await sees(ide, '作业提交成功')
  await press(ide, '收下星星')
  await press(ide, '我知道了')
  await pressClose(window)
  await click(window, '不保存')
  await app.windows('main')
}

/** The picture leads to this address: it has the same points as one that is drawn here. */
async function expectQrCode(page: Page, text: string) {
  // The level of error correction has to be the one the app draws with, or the points differ even
  // for the same text.
  const { modules } = QRCode.create(text, { errorCorrectionLevel: 'H' })
  const drawn = await page.$eval(
    '[aria-label="课程报告二维码"]',
    (canvas, size) => {
      const { width, height } = canvas as HTMLCanvasElement
      const { data } = (canvas as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height)
      // The code has a margin of two points on every side, and the half aims at a point's middle.
      // With 21 points on a canvas of 250 pixels a step is 10, so the first point is read at 25
      // and the last at 225.
      const step = width / (size + 4)
      const place = (index: number) => Math.floor((index + 2.5) * step)
      return Array.from({ length: size * size }, (_, index) => {
        const at = place(Math.floor(index / size)) * width + place(index % size)
        return data[at * 4]! < 128 ? 1 : 0
      }).join('')
    },
    modules.size,
  )
  expect(drawn).toBe([...modules.data].map(Number).join(''))
}

async function runWork(page: Page) {
  await page.locator('[alt="作品封面"]').click()
  await page.locator('[role=dialog] [title="运行"]:enabled').click()
  await page.waitForSelector('[role=dialog] [title="停止"]')
  const stage = (await page.$('#workerPlayerIframe'))!
  const look = async () => Buffer.from(await stage.screenshot()).toString('base64')
  // Two shots in a row have to be equal. Otherwise a movement still under way could pass for the
  // answer to the arrow key.
  const before = await waitFor('a stage that stands still', async () => {
    const [first, second] = [await look(), await look()]
    return first === second && first
  })
  await page.keyboard.press('ArrowRight')
  await expect.poll(look).not.toBe(before)
  await picture(page, 'report-work')
  // A game ends itself in the same way.
  await page.$eval('#workerPlayerIframe', player => {
    const { tavoPlayer } = (player as HTMLIFrameElement).contentWindow as Window & { tavoPlayer?: WorkPlayer }
    tavoPlayer!.stop()
  })
  await page.locator('[role=dialog] [title="运行"]').click()
  await page.waitForSelector('[role=dialog] [title="停止"]')
  // Closed while the work runs again, the dialog has to take the player's frame with it.
  await closeDialog(page)
  expect(await page.$('#workerPlayerIframe')).toBeNull()
}

async function solveExercise(page: Page) {
  const frame = (): Frame | undefined => page.frames().find(candidate => candidate.name() === exerciseFrame)
  const exercise = await waitFor('the exercise', frame)
  // Hidden is also fulfilled by a frame that is not in the page at all.
  const shown = (visible: boolean) =>
    page.waitForSelector(`iframe[name=${exerciseFrame}]`, visible ? { visible } : { hidden: true })
  await shown(false)
  await shown(true)
  await picture(page, 'exercise')
  expect(await exercise.evaluate(() => 'tavomiDesktop' in globalThis)).toBe(false)
  // It can neither take the place of the portal nor ask for a password over it.
  const rights = await page.$eval(`iframe[name=${exerciseFrame}]`, element => [
    ...(element as HTMLIFrameElement).sandbox,
  ])
  expect(rights).toEqual(['allow-scripts', 'allow-same-origin'])
  // Where the video jumps to, and where it comes from.
  await page.$eval('video', video => {
    const jumps: number[][] = []
    let last = 0
    // When seeking is reported, currentTime is already the target. The last second is therefore
    // kept apart, and left alone while a jump is under way.
    video.addEventListener('timeupdate', () => (last = video.seeking ? last : video.currentTime))
    video.addEventListener('seeking', () => jumps.push([last, video.currentTime]))
    Object.assign(globalThis, { jumps })
  })
  await pressInside(page, exercise, 'button')
  // The exercise has to be seen to go first, or the wait for its return would be met by the frame
  // that is still there.
  await shown(false)
  await shown(true)
  const jumps = await page.evaluate(() => (globalThis as unknown as { jumps: number[][] }).jumps)
  expect(jumps.map(([, to]) => to)).toEqual([2, 8])
  // The page hears of the video's place four times a second.
  expect(jumps[1]![0]).toBeGreaterThan(4)
}

/** Presses something in a frame that is drawn smaller than it is. */
async function pressInside(page: Page, frame: Frame, selector: string) {
  // The place is taken as a share of the frame's own size and carried over to the size it is drawn
  // in. A middle at 400 of 1000 is 0.4, which in a box 500 wide lies 200 pixels from its left
  // edge.
  const box = (await (await frame.frameElement())!.boundingBox())!
  const { x, y } = await frame.$eval(selector, element => {
    const { left, top, width, height } = element.getBoundingClientRect()
    return { x: (left + width / 2) / innerWidth, y: (top + height / 2) / innerHeight }
  })
  await page.mouse.click(box.x + x * box.width, box.y + y * box.height)
}
