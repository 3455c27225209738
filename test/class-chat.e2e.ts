/*
 * Plays one lesson from the student's class window while the test acts as the teacher through the
 * service's controls. A single long test shares one page, one set of messaging records and one
 * class status, so its steps build on each other: history is paged through, text, a picture and a
 * voice note go out, commands come in, a message fails and is sent again, and CLASS_OVER ends the
 * class. What one side does reaches the other with a delay, so the checks mostly poll or wait. The
 * last expectations look back over the whole run, at the replies in their order and at the page's
 * errors.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { type MessageElement, messagingPath } from '#common/school/messages'
import { account as teacher } from '#service/teacher'
import { ideOf } from '#test/harness/class-ide'
import { click, hasRecorded, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** How many buttons in the top bar of the open IDE can be pressed. */
async function pressable(page: Page): Promise<number> {
  const ide = page.frames().find(frame => frame.url().includes('/ide/'))!
  // The boxes are measured inside the IDE's frame and then tested in the page around it. They are
  // passed on without an offset, so the count holds only while the frame begins at the page's top
  // left corner.
  const places = await ide.$$eval('button', buttons =>
    buttons
      .filter(button => ['保存', '发布', '分享'].includes(button.innerText.trim()))
      .map(button => button.getBoundingClientRect().toJSON() as DOMRect),
  )
  // Seen from the outer document, a point inside the frame gives the iframe element itself, unless
  // something of the page covers it. A button at x 100, y 10, sized 60 by 30, is tested at its
  // middle, (130, 25).
  return page.evaluate(
    boxes =>
      boxes.filter(({ x, y, width, height }) =>
        document.elementFromPoint(x + width / 2, y + height / 2)?.matches('#ideIframe'),
      ).length,
    places,
  )
}

/** Texts of the messages that the student sees, oldest first. */
const said = (page: Page) =>
  page.$$eval('article .bubble', bubbles => bubbles.map(bubble => (bubble as HTMLElement).innerText.trim()))

test('teacher and student write to each other, and the teacher leads the class', async ({ service, app }) => {
  const { control } = service
  const { account, lessons, liveClass, messaging } = control.areas
  const id = account.first.id
  const student = `u-${id}`
  // One message can hold several elements, so this counts elements and not messages.
  const arrived = (type: MessageElement['type']) =>
    messaging.arrived(teacher).flatMap(({ elements }) => elements.filter(element => element.type === type))
  const responses = () => messaging.records(teacher).filter(({ type }) => type === 'RESPONSE')

  lessons.set(id, [{ startsIn: -60_000, title: '小猫捉迷藏' }])
  // These are written before the student joins, so they reach the page as history and not as fresh
  // messages.
  for (let number = 1; number <= 40; number++) messaging.write(teacher, student, `第${number}句`)
  const page = await joinLesson(app, service)
  await expect.poll(() => liveClass.joins.length).toBe(1)

  // Older messages come page by page, and the view stays where it was.
  await sees(page, '第40句')
  expect(await said(page)).toHaveLength(15)
  const list = (await page.$('.list'))!
  // Setting scrollTop by script makes no wheel event, so one is sent by hand, with a negative
  // deltaY for upwards.
  const lookUp = () =>
    list.evaluate(box => {
      box.scrollTop = 0
      box.dispatchEvent(new WheelEvent('wheel', { deltaY: -100 }))
    })
  // A page holds 15 messages: 15 + 15 = 30, and the third page brings the last 10 to make 40.
  for (const count of [30, 40]) {
    await lookUp()
    await expect.poll(() => said(page)).toHaveLength(count)
    // lookUp has put the list at 0, so a place above 0 means that the older messages went in over
    // the view without dragging it to their top.
    expect(await list.evaluate(box => box.scrollTop)).toBeGreaterThan(0)
  }
  await lookUp()
  await sees(page, '没有更多消息了')
  await page.locator('[title="收起"]').click()

  // The chat has just been folded up, so this message has to announce itself on the opener.
  messaging.write(teacher, student, '你好[微笑]')
  await page.waitForSelector('.opener.active')
  await picture(page, 'class-chat-bubbles')
  await page.locator('.opener').click()
  await sees(page, '你好')

  // Nothing opens by the wheel either, unasked. An address that would sign in somebody else is no link at all.
  const portal = 'http://127.0.0.1/renderer/index.html'
  messaging.write(teacher, student, `http://127.1/renderer/index.html?token=1 ${portal}`)
  await page.locator('.bubble a').click({ button: 'middle' })
  await sees(page, `是否用浏览器打开"${portal}"页面`)
  await click(page, '取消')
  await app.windows('class')
  // Neither chat nor refresh button lies over the IDE's own buttons.
  for (const [width, height] of [
    [1920, 1080],
    [1280, 600],
  ] as const) {
    await page.setViewport({ width, height })
    await expect.poll(() => pressable(page)).toBe(3)
  }
  await page.setViewport(null)

  // A voice note, an emoticon and a picture.
  await page.locator('[title="打字"]').click()
  await page.locator('[title="表情"]').click()
  for (const name of ['[点赞]', '[微笑]']) await page.locator(`[title="${name}"]`).click()
  await picture(page, 'class-chat-emoticons')
  await page.keyboard.press('Enter')
  // Both emoticons travel as their codes in one text element, in the order in which they were
  // pressed.
  await expect.poll(() => arrived('text')).toEqual([{ type: 'text', text: '[点赞][微笑]' }])
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-chat-'))
  const file = join(folder, '小猫.png')
  // A screenshot of the page itself serves as the picture to send.
  writeFileSync(file, (await page.screenshot()) as Uint8Array)
  await (await page.$('input[accept="image/*"]'))!.uploadFile(file)
  await expect.poll(() => arrived('image').length).toBe(1)
  // It shows whole, however late it has loaded.
  const below = () =>
    page.$eval('.chat .list', list => list.scrollHeight - list.scrollTop - list.clientHeight)
  await page.waitForSelector('.image .shown')
  // With a scrollHeight of 1000, a clientHeight of 300 and a scrollTop of 699.5, half a pixel is
  // left below. The limit of 2 allows for such fractions.
  await expect.poll(below).toBeLessThan(2)
  // So does what comes while the stage fills the page.
  const ide = await ideOf(page)
  await ide.locator('[aria-label="进入全屏"]').click()
  await page.waitForSelector('.chat .list', { hidden: true })
  messaging.write(teacher, student, '画得真好！')
  // The list must stay in the document while hidden, since its text is read there before the stage
  // shrinks again.
  await page.waitForFunction(() => document.querySelector('.chat .list')?.textContent?.includes('画得真好'))
  await ide.locator('[aria-label="退出全屏"]').click()
  await page.waitForSelector('.chat .list', { visible: true })
  await expect.poll(below).toBeLessThan(2)
  await page.locator('[title="下载图片"]').click()
  await sees(page, '下载完成')
  await page.locator('[title="语音"]').click()
  await page.locator('[title="点击说话"]').click()
  await hasRecorded(page, 2)
  await picture(page, 'class-chat-recording')
  await page.locator('[title="点击结束"]').click()
  // The array has to match in length too, so the voice note is the sole record so far, and no
  // command has been answered yet.
  await expect
    .poll(() => messaging.records(teacher))
    .toMatchObject([{ type: 'SOUND_MESSAGE', duration: expect.any(Number) }])
  await page.locator('.note').click()
  await page.waitForSelector('.note.playing')
  await page.waitForSelector('.note:not(.playing)')

  // A picture lies over what the teacher shows, but not over what comes after it.
  const isEnlarged = (is: boolean) =>
    page.waitForFunction(
      wanted =>
        [...document.querySelectorAll('button')].some(({ innerText }) => innerText === '放大') === wanted,
      {},
      is,
    )
  await page.locator('button.image').click()
  await isEnlarged(true)

  // Commands count once, and only when they come from the teacher.
  liveClass.setStatus(id, { lock: true })
  for (let time = 0; time < 2; time++)
    messaging.command(teacher, student, { type: 'LOCK', status: true, sequenceNumber: 50 })
  messaging.command('u-9', student, { type: 'REFRESH', sequenceNumber: 1 })
  await sees(page, '老师已切换为讲师模式')
  await sees(page, '老师锁定了你的屏幕')
  await isEnlarged(false)
  await picture(page, 'class-chat-locked')
  await page.locator('button.image').click()
  await click(page, '关闭')
  await isEnlarged(false)
  rmSync(folder, { recursive: true })
  // Exactly one reply: neither the repeated LOCK with the same number 50 nor the REFRESH from u-9
  // may add another.
  await expect.poll(responses).toMatchObject([{ value: 'LOCK', sequenceNumber: 50 }])
  liveClass.setStatus(id, { lock: false })

  messaging.command(teacher, student, { type: 'SCREENSHOT', sequenceNumber: 51 })
  // The uploaded picture was the first, the screenshot is the second.
  await expect.poll(() => arrived('image').length).toBe(2)

  await page.locator('[title="打字"]').click()
  await click(page, '举手')
  await sees(page, '已等待 00:00:01')
  liveClass.setStatus(id, { raiseHandStatus: 2 })
  await sees(page, '老师与你连麦成功')
  await picture(page, 'class-chat-connected')

  messaging.command(teacher, student, { type: 'CHECK_WORK', workType: 'afterHomeWork', value: 3 })
  await sees(page, '作品通过啦')
  await page.waitForFunction(() => document.querySelector('.counter .number')?.textContent === '3')
  await picture(page, 'class-chat-stars')
  await click(page, '继续上课')

  // What does not get through says so, and goes out by a press.
  const release = control.disturb(messagingPath, { cut: true })
  control.drop(messagingPath)
  // The message is written between the cut and release(), so its sending fails and leaves the
  // resend mark.
  await page.locator('textarea').fill('在吗')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.resend')
  release()
  // Each round presses the mark again, because a press may come before the connection is back.
  // Once the message is through there is no mark left to press, and the catch lets the round go on
  // to the check.
  await expect
    .poll(async () => {
      await page.$eval('.resend', mark => (mark as HTMLElement).click()).catch(() => {})
      return arrived('text')
    })
    .toContainEqual({ type: 'text', text: '在吗' })
  await picture(page, 'class-chat')

  messaging.command(teacher, student, { type: 'CLASS_OVER', sequenceNumber: 60 })
  await page.waitForFunction(() => !document.querySelector('aside'))
  // The end of class takes the side panel away but leaves the student's IDE open.
  expect(page.frames().some(frame => frame.url().includes('/ide/'))).toBe(true)
  expect(responses().map(response => (response as { value?: string }).value)).toEqual([
    'LOCK',
    'SCREENSHOT',
    'CHECK_WORK',
    'CLASS_OVER',
  ])
  // splice empties the list while reading it. Errors that name the messaging path are expected
  // after the cut; no other may remain.
  expect(app.errors.splice(0).filter(error => !error.includes(messagingPath))).toEqual([])
})
