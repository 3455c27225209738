/*
 * Checks that what is painted on a board still open gets into the project whenever that is taken
 * from outside: for the teacher's look, on a reload and on closing. The first test reads the
 * picture out of the project file with `costumeIn` and compares it over time, with `drawn` and
 * `withCircle` as marks for the later steps. The second test does the same for floating pixels,
 * comparing colours on the stage with the state of the board.
 */
import { strFromU8, unzipSync } from 'fflate'
import { SnapshotStatus, type WatchedProject } from '#common/school/class-socket'
import type { IdePage } from '#ide/gui/page'
import type { StoredTarget } from '#ide/vm/file/document'
import { account as teacher } from '#service/teacher'
import { pressInMenu } from '#test/harness/action-menu'
import { pressClose } from '#test/harness/app'
import { uncoveredIde } from '#test/harness/class-ide'
import { openCostumes, PaintDialog, showIde, stageColors } from '#test/harness/paint'
import { click, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

/** The picture of the sprite's last costume in a project's file. */
function costumeIn(file: ArrayBuffer | Uint8Array): string {
  // A project file is a zip, with `project.json` beside the pictures, each named by its id and
  // format.
  const files = unzipSync(new Uint8Array(file))
  const { targets } = JSON.parse(strFromU8(files['project.json']!)) as { targets: StoredTarget[] }
  // The stage is the first target, so index 1 is the first sprite. The last costume is the blank
  // one added by the test, and its picture is text because it is a vector drawing.
  const { assetId, dataFormat } = targets[1]!.costumes.at(-1)!
  return strFromU8(files[`${assetId}.${dataFormat}`]!)
}

test('what a child paints is in every save, and its board makes way for the teacher', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, liveClass, works } = control.areas
  const student = account.first.id
  lessons.set(student, [{ startsIn: -60_000, title: '小猫学画画' }])
  const app = await startApp({ screen: [1280, 800] })
  const page = await joinLesson(app, service)
  await page.locator('aside [title="收起"]').click()
  // Looks for the IDE afresh each time, as the frame from before a reload is no longer of use.
  const openBoard = async () => {
    const ide = await uncoveredIde(page)
    await showIde(page)
    await ide.locator('::-p-xpath(//button[normalize-space()="造型"])').click()
    const paint = new PaintDialog(page, ide)
    await paint.open('造型1')
    return paint
  }
  // Asks for a snapshot as the teacher does, so it is also the disturbance under test: each call
  // takes the project while the board may be open.
  const watch = async () => {
    const { data } = await liveClass.shareIde<WatchedProject>(student, { status: SnapshotStatus.snapshot })
    return costumeIn(data as ArrayBuffer)
  }

  await (await uncoveredIde(page)).locator('::-p-xpath(//button[normalize-space()="造型"])').click()
  await pressInMenu(await uncoveredIde(page), '[aria-label=添加造型]', '空白画布')
  await expect.poll(() => liveClass.joins.length).toBe(1)

  // The teacher looks while a text is typed, and the child types on.
  const paint = await openBoard()
  await paint.press('文字')
  await paint.draw([100, 100])
  await page.keyboard.type('太')
  // The text is still being typed here, so the picture must hold it without ending the input; the
  // next character has to land in the same text.
  expect(await watch()).toContain('>太<')
  await page.keyboard.type('阳')
  await page.keyboard.press('Escape')
  await paint.press('矩形')
  await paint.draw([500, 100], [700, 200])
  // The entries are the empty board, the text and the rectangle, with the pointer on the last one,
  // index 2. The teacher's look has added none.
  expect(await paint.state()).toMatchObject({ pointer: 2, entries: 3 })
  const drawn = await watch()
  expect(drawn).toContain('>太阳<')
  await paint.press('撤销')
  const undone = await watch()
  expect(undone).toContain('>太阳<')
  // Only the rectangle was undone, so the drawing is shorter but still has the text.
  expect(undone.length).toBeLessThan(drawn.length)
  await paint.press('重做')
  await picture(page, 'painted-while-watched')

  // The teacher shows a project: the board closes, and what was painted comes back with the child's own.
  const board = '[role=dialog][aria-label=画板]'
  const projectUrl = `${service.origin}/lessons/samples/walk.sb3`
  await liveClass.shareIde(student, { status: SnapshotStatus.synsnapshot, projectUrl })
  await paint.frame.waitForSelector(board, { hidden: true })
  await sees(page, '老师分享中')
  await picture(page, 'teacher-shows-over-the-board')
  // Ends the sharing. The answer is not awaited, and a rejection is caught so that it does not
  // fail the test as an unhandled one.
  liveClass.shareIde(student, { status: SnapshotStatus.default }).catch(() => {})
  // Polled, because the child's project takes a while to return. It must equal the earlier drawing
  // character for character.
  await expect.poll(watch).toBe(drawn)

  // The page is loaded anew with the board open.
  const again = await openBoard()
  await again.press('圆形')
  await again.draw([300, 400], [400, 500])
  // Waiting starts before the press, or a quick navigation could be missed.
  const reloaded = page.waitForNavigation()
  await click(page, '刷新')
  await click(page, '确认')
  await reloaded
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  await uncoveredIde(page)
  // The second join shows that the reloaded page is back in the class and can be asked for a
  // snapshot.
  await expect.poll(() => liveClass.joins.length).toBe(2)
  const withCircle = await watch()
  expect(withCircle.length).toBeGreaterThan(drawn.length)

  // So is the window closed after the class, and the work saved.
  const last = await openBoard()
  await last.press('选择')
  // The middle of the rectangle drawn from 500, 100 to 700, 200, so that is what Delete removes.
  await last.draw([600, 150])
  await page.keyboard.press('Delete')
  lessons.set(student, [])
  control.areas.messaging.command(teacher, `u-${student}`, { type: 'CLASS_OVER', sequenceNumber: 1 })
  await page.waitForFunction(() => !window.classInfo?.inClass)
  await pressClose(page)
  await sees(page, '要在关闭之前存储对当前作品的更改吗？')
  await click(page, '保存')
  await app.windows('main')
  const file = await (await fetch(works.works[0]!.scratch_url)).arrayBuffer()
  expect(costumeIn(file)).toContain('>太阳<')
  // Shorter than the picture with the circle, as the rectangle was deleted just before the window
  // closed.
  expect(costumeIn(file).length).toBeLessThan(withCircle.length)
})

test('pixels that float over the board are in the project where they are seen, and go on floating', async ({
  open,
}) => {
  const { page, frame } = await openCostumes('', open)
  const paint = new PaintDialog(page, frame)
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  await paint.open('造型1')
  await paint.press('转换为位图')
  await expect.poll(async () => (await paint.state()).format).toBe('BITMAP')
  await paint.press('矩形')
  await paint.draw([200, 200], [300, 300])
  await paint.press('选择')
  // The frame is ten pixels wider than the rectangle on each side, so all of it is selected.
  await paint.draw([190, 190], [310, 310])
  // Moves the selection 400 pixels to the right and leaves it floating, not yet set down on the
  // picture.
  await paint.draw([250, 250], [650, 250])
  const seen = () =>
    stageColors(page, [
      [250, 250],
      [650, 250],
    ])
  const before = await paint.state()
  await page.evaluate(() => ide.store!.getState().scratchGui.vm!.finishPictures())
  const [left, moved] = await seen()
  // The project already shows the rectangle's colour at the new place and no longer at the old
  // one.
  expect([left === '4c7dff', moved === '4c7dff']).toEqual([false, true])
  // The board has not set the pixels down: its state is the same and one item is still selected.
  expect(await paint.state()).toEqual(before)
  expect(before.count).toBe(1)
  // Dragging back works only if the pixels still float; otherwise the old place would stay empty
  // after saving.
  await paint.draw([650, 250], [250, 250])
  await paint.save()
  await expect.poll(async () => (await seen())[0]).toBe('4c7dff')
})
