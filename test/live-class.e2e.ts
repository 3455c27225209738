/*
 * Drives the student's app in a real browser against a service whose answers, clock and
 * connections are steered through `control`. One test goes through a class from entry to the next
 * lesson, the other through lost graphics, an unreadable project and a failed class login. Both
 * change the project by dragging a script, then compare what `readProject` returns before and
 * after a reload. A disturbance has to be set before the step that should meet it, and it lasts
 * until the function that `control.disturb` returned is called.
 */
import type { Frame, Page } from 'puppeteer-core'
import { classSocketPath, SocketEvent, type VideoInfo } from '#common/school/class-socket'
import type { IdePage } from '#ide/gui/page'
import { reload } from '#test/harness/app'
import { ideOf } from '#test/harness/class-ide'
import { drawPictures } from '#test/harness/heavy-project'
import { kept } from '#test/harness/kept-projects'
import { advanceClock } from '#test/harness/set-clock'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Until the lesson begins: longer than any machine takes to open the class. */
const minutes = 300_000

/**
 * Kept as text because it is pasted into code that runs in the IDE's frame, where `Blockly` is a
 * global. With `true` Blockly sorts the scripts by position, so the first is the topmost one on
 * the workspace.
 */
const places = '(Blockly.getMainWorkspace().getTopBlocks(true)[0].getSvgRoot().querySelector("text"))'

/** Pulls the first script a little to the right, as the student does. */
async function dragFirstScript(page: Page, ide: Frame): Promise<void> {
  // The mouse counts from the corner of the page, a rectangle measured in the frame from the
  // corner of the frame, so the two are added. With the frame at x 200 and the label at x 50, the
  // press lands at 254.
  const frame = (await (await ide.frameElement())!.boundingBox())!
  const { x, y } = (await ide.evaluate(
    `(({ x, y }) => ({ x, y }))(${places}.getBoundingClientRect())`,
  )) as DOMRect
  await page.mouse.move(frame.x + x + 4, frame.y + y + 4)
  await page.mouse.down()
  // Ends 80 pixels to the right and 20 down from the press. Blockly takes a press for a drag only
  // after the pointer has moved some way, and the six steps give it a series of moves to follow.
  await page.mouse.move(frame.x + x + 84, frame.y + y + 24, { steps: 6 })
  await page.mouse.up()
  // The project hears a moment later where the script was dropped.
  await ide.waitForFunction(
    `Blockly.getMainWorkspace().getTopBlocks(false).every(block => {
      const { x, y } = block.getRelativeToSurfaceXY()
      const { targets } = JSON.parse(store.getState().scratchGui.vm.toJSON())
      const known = targets[1].blocks[block.id]
      return known?.topLevel && Math.abs(known.x - x) < 1 && Math.abs(known.y - y) < 1
    })`,
    { polling: 100 },
  )
}

/** Runs in the IDE's frame. */
function readProject() {
  // The function is sent to the frame as source text, so it can use its own locals and the frame's
  // globals, but nothing else from this module.
  const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
  // The stage comes first among the targets, so index 1 is the first sprite.
  const { targets } = JSON.parse(vm!.toJSON())
  const blocks = Object.values<{ topLevel?: boolean; x: number; y: number }>(targets[1].blocks)
  // Only a top-level block has a place of its own. Rounding lets a position survive saving and
  // loading: 120.4 and 119.6 both count as 120.
  return {
    pictures: targets[1].costumes.length as number,
    scripts: blocks.filter(({ topLevel }) => topLevel).map(({ x, y }) => [Math.round(x), Math.round(y)]),
  }
}

test('a child enters a class, and neither a reload nor a lost connection costs place or work', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, liveClass, works } = control.areas
  const student = account.first.id
  const [lesson] = lessons.set(student, [{ startsIn: 600_000, title: '小猫捉迷藏' }])
  const app = await startApp({ screen: [1280, 800] })
  const main = await app.page('main')
  await signIn(main, service)
  await sees(main, '开课提醒')

  // The clock offset set further down is just as large, so it brings the service to this start or
  // slightly past it, however long the steps between take.
  lesson!.start = control.now() + minutes
  // An endless delay holds the profile back until `slow()` is called, so the progress bar is still
  // there when its picture is taken.
  const slow = control.disturb('users:profile', { delay: Number.POSITIVE_INFINITY })
  await click(main, '进入课堂')
  const page = await app.page('class')
  await page.waitForSelector('[role=progressbar]')
  await picture(page, 'live-class-loading')
  slow()
  await sees(page, '准备上课')
  await sees(page, '《小猫捉迷藏》')
  await picture(page, 'live-class-waits')
  expect(liveClass.joins).toEqual([])
  // Service and page each have a clock, and both go forward by the same amount. The service goes
  // first, so it already agrees when the page finds that the lesson has begun.
  control.setClockOffset(minutes)
  await page.evaluate(advanceClock, minutes)
  await expect.poll(() => liveClass.joins.length).toBe(1)
  await sees(page, '正式开始上课啦')
  await expect.poll(() => lesson!.attended).toBeGreaterThan(0)
  await picture(page, 'live-class-begins')
  await click(page, '确认')

  const video = await liveClass.ask<VideoInfo>(student, SocketEvent.VIDEO_INFO)
  expect(video).toMatchObject({ currTime: 0, questionId: null, inReviewVideo: false, version: -1 })
  const before = liveClass.last<{ studentStatusVersion: number }>(SocketEvent.CHECK_ROOM_VERSION)
  liveClass.setStatus(student, { busyStatus: true })
  const asked = () => liveClass.last<{ studentStatusVersion: number }>(SocketEvent.CHECK_ROOM_VERSION)
  // The page must ask with a higher version than before: after 3 at least 4. If it had not asked
  // yet, anything above 1 will do.
  await expect.poll(() => asked()?.studentStatusVersion).toBeGreaterThan(before?.studentStatusVersion ?? 1)

  // The student works on while the class server is away.
  const refusal = control.disturb(classSocketPath, { cut: true })
  // New connections are refused before the present one is dropped; the other way round the page
  // could be back in between.
  control.drop(classSocketPath)
  liveClass.messages.length = 0
  // The time runs while the student works below, so the outage lasts 11 seconds in all, or as long
  // as the work if that takes longer.
  const outage = new Promise(done => setTimeout(done, 11_000))
  let ide = await ideOf(page)
  await ide.evaluate(drawPictures, 60)
  const { scripts } = await ide.evaluate(readProject)
  await dragFirstScript(page, ide)
  const project = await ide.evaluate(readProject)
  // Without a real change here, the comparison after the reload would prove nothing.
  expect(project.scripts).not.toEqual(scripts)
  await outage
  expect(liveClass.joins.length).toBe(1)
  refusal()
  await expect.poll(() => liveClass.joins.length).toBe(2)
  await picture(page, 'live-class-connected-again')
  // Of the questions that nobody could answer meanwhile, none arrives late.
  const late = liveClass.messages.filter(({ event }) => event === SocketEvent.CHECK_ROOM_VERSION)
  expect(late.length).toBeLessThan(2)

  await click(page, '刷新')
  await picture(page, 'live-class-refresh')
  // Waiting starts before the click that causes the reload, or a quick one could be missed.
  const reloaded = page.waitForNavigation()
  await click(page, '确认')
  await reloaded
  await sees(page, '正式开始上课啦')
  ide = await ideOf(page)
  await expect.poll(() => ide.evaluate(readProject)).toEqual(project)
  await click(page, '确认')
  await expect.poll(() => liveClass.joins.length).toBe(3)
  // Index 1 is the join after the outage, index 2 the one after the reload, which must bring the
  // same data as the very first.
  expect(liveClass.joins[2]).toEqual(liveClass.joins[0])

  lessons.set(student, [{ startsIn: -60_000, title: '小猫学画画' }])
  await reload(page)
  await sees(page, '《小猫学画画》')
  ide = await ideOf(page)
  expect(await ide.evaluate(readProject)).toMatchObject({ pictures: 2 })
  // What the student had made is not lost with the class.
  await expect.poll(() => works.works.length).toBe(1)
  await picture(page, 'live-class-next')
  // The refused connections.
  expect(app.errors.splice(0).filter(error => !error.includes(classSocketPath))).toEqual([])
}, 300_000)

test('the open work outlives lost graphics, also without a lesson', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const student = account.first.id
  const token = control.sessions.start(student)
  lessons.set(student, [])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  let ide = await ideOf(page)
  await page.waitForFunction(() => !document.querySelector('[role=progressbar]'))
  const save = () => ide.locator('::-p-xpath(//button[normalize-space()="保存"])').click()
  await save()
  await expect.poll(() => works.works.length).toBe(1)
  // The work was saved before this drag, so the saved file lacks it. Finding it after the reload
  // shows that unsaved changes come back too.
  await dragFirstScript(page, ide)
  const project = await ide.evaluate(readProject)
  // The WebGL extension takes the context away on request, and the page gets the same event as for
  // a real loss.
  await ide.evaluate(() => {
    const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
    const { gl } = vm!.renderer as unknown as { gl: WebGLRenderingContext }
    gl.getExtension('WEBGL_lose_context')!.loseContext()
  })
  await ide.waitForSelector('::-p-text(WebGL异常)')
  await picture(page, 'lost-graphics')
  const reloaded = page.waitForNavigation()
  await ide.locator('::-p-xpath(//button[normalize-space()="确定"])').click()
  await reloaded
  // A page that finds no graphics at first is loaded once more.
  const opened = async () => {
    // The frame is looked up on each try, since another load of the page would leave the earlier
    // one detached.
    ide = await ideOf(page)
    return ide.evaluate(readProject)
  }
  await expect.poll(opened).toEqual(project)
  const file = works.works[0]!.scratch_url
  await page.waitForFunction(() => !document.querySelector('[role=progressbar]'))
  await save()
  await expect.poll(() => works.works[0]!.scratch_url).not.toBe(file)
  expect(works.works.length, 'it is still the same work').toBe(1)

  // A file that cannot be read is told, and the page's own project stays open.
  await kept(page, { unsaved: false }, 'damaged')
  await reload(page)
  await sees(page, '上次的作品载入失败')
  ide = await ideOf(page)
  expect((await ide.evaluate(readProject)).pictures).toBe(2)

  // Without the login to the class there is no class, and the student has to know.
  lessons.set(student, [{ startsIn: -60_000 }])
  const failure = control.disturb('/login_tim', { status: 500 })
  await reload(page)
  await sees(page, '请点击确认按钮重新连接')
  failure()
  await click(page, '确认')
  await sees(page, '正式开始上课啦')
  expect(works.works.length).toBe(1)
})
