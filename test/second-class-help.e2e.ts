import { AgoraSocketEvents as events } from '#common/school/second-class'
import { reload } from '#test/harness/app'
import { ideOf, uncoveredIde } from '#test/harness/class-ide'
import { rename } from '#test/harness/kept-projects'
import { beginLesson, command, drawOnSlide } from '#test/harness/second-class'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Whoever has registered alone has a nickname and no other name. */
const nickname = '小星星'
const courseFields = { videos: [{ id: 31, type: 'MAIN' as const, name: '小猫学走路' }] }
const film = '[aria-label="小猫学走路"] video'

test('the second classroom helps a child who has come by itself through a bad day', {
  timeout: 300_000,
}, async ({ service, open }) => {
  const { control } = service
  const { account, lessons, secondClass } = control.areas
  const { id } = account.students.add({ mobile: '13900139001', nickname, password: 'starry_1' })
  const student = `u-${id}`
  lessons.set(id, [{ startsIn: -60_000, courseFields, tim_rtc_sdk: true }])
  const away = control.disturb('login_agora', { status: 500 })
  const page = await open(`static/web/index.html?token=${control.sessions.start(id)}#/scratch`, {
    errorsExpected: true,
  })
  const press = async (label: string) => {
    const button = `(//button[@aria-label="${label}" or normalize-space()="${label}"])[last()]`
    await (await uncoveredIde(page)).locator(`::-p-xpath(${button})`).click()
  }
  // The browser asks about the unsaved work.
  page.on('dialog', dialog => void dialog.accept())
  const loadAnew = async () => {
    await reload(page)
    await beginLesson(page)
  }

  // Whom the class does not admit can work without it, and goes on with that work as soon as it does.
  await click(page, '先自己创作')
  await press('运行')
  await picture(page, 'second-class-alone')
  await press('停止')
  await rename(await ideOf(page), '课外的船')
  away()
  await beginLesson(page)
  const projectName = async () =>
    (await ideOf(page)).$eval('[placeholder=项目名称]', box => (box as HTMLInputElement).value)
  expect(await projectName()).toBe('课外的船')
  await loadAnew()
  expect(await projectName()).toBe('课外的船')

  // What the IDE shows over its page lies over the side panel too; what stands in its page, beside it.
  const panel = await page.waitForSelector('#scratch aside', { visible: true })
  await press('运行')
  const notice = await (await uncoveredIde(page)).waitForSelector('::-p-text(点击停止)')
  const [{ x, width }, beside] = [(await notice!.boundingBox())!, (await panel!.boundingBox())!]
  expect(x + width).toBeLessThan(beside.x)
  await picture(page, 'second-class-running')
  await notice!.click()
  // Else a guide takes the first press.
  await page.evaluate(() => localStorage.setItem('library_guide', 'true'))
  for (const [opening, closing] of [
    ['添加', '关闭'],
    ['进入全屏', '退出全屏'],
  ] as const) {
    await press(opening)
    await page.waitForSelector('#scratch aside', { hidden: true })
    await picture(page, `second-class-ide-${opening}`)
    await press(closing)
    await page.waitForSelector('#scratch aside', { visible: true })
  }

  // The line breaks just as a page that is loaded anew asks how the lesson stands.
  command(service, student, '课程视频', '31')
  const plays = () =>
    page.waitForFunction(
      name => (document.querySelector<HTMLVideoElement>(name)?.currentTime ?? 0) > 2,
      { polling: 100 },
      film,
    )
  await plays()
  const asked = () => secondClass.received(events.SYNC_ALL_STATUS, student).length
  const before = asked()
  secondClass.unanswered.add(events.SYNC_ALL_STATUS).add(events.SYNC_HELPERS_HISTORY)
  await loadAnew()
  await expect.poll(asked).toBe(before + 1)
  secondClass.unanswered.delete(events.SYNC_ALL_STATUS)
  control.drop('socket')
  await plays()

  // Strokes leave also when nobody tells the page the earlier ones.
  secondClass.teacherOf(student).helps(student, true)
  command(service, student, '邀请ppt画板')
  await drawOnSlide(page, '矩形', { x: 100, y: 200 }, { x: 300, y: 300 })
  await expect.poll(() => secondClass.teacherOf(student).drawnBy(student, 0)).toHaveLength(1)
  command(service, student, '离开ppt画板')

  command(service, student, '下课')
  await sees(page, `${nickname}同学`)
  await picture(page, 'second-class-nickname')
})
