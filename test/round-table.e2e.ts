/*
 * Takes a child through a round table in a live class, from the invitation to the return to the
 * teacher's chat. The test plays the service's side: it sends table events, room states and
 * messages, and looks at what the child's page shows and what reaches a classmate. A film and a
 * voice recording are running when the table begins, so that their interruption can be checked.
 * Later steps depend on earlier ones, above all the counts and times noted before an event and
 * compared after it.
 */
import type { Page } from 'puppeteer-core'
import type { Service } from '#service/core/service'
import { roundTable } from '#service/live-class/round-table'
import { account as teacher } from '#service/teacher'
import { classmate, startClass } from '#test/harness/class-people'
import { countVoices } from '#test/harness/count-voices'
import type { ClassPage } from '#test/harness/device-checks'
import { lookAt } from '#test/harness/look-at'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const film = '.player video'

/** Runs in a page: the computer has more to do than it can. */
function saveEnergy(): void {
  // The function is carried out inside the page, so it can use nothing from this module except
  // types. It reaches the store through the mounted Vue app.
  const { value } =
    document.querySelector<ClassPage>('#app')!.__vue_app__!.config.globalProperties.$pinia.state
  value.root!.efficientMode = true
}

/** Texts that can be read just now. */
const said = (page: Page) =>
  page.$$eval('.bubble', bubbles =>
    bubbles.flatMap(bubble => (bubble.checkVisibility() ? (bubble as HTMLElement).innerText.trim() : [])),
  )
/** Writes as a classmate whose page sends this file as a picture. */
async function sendPicture({ control, origin }: Service, channel: string, file: File): Promise<void> {
  const { messaging } = control.areas
  const { uid, token } = messaging.login(classmate)
  const body = new FormData()
  // The upload is made in the classmate's name, so the form carries the login beside the file.
  for (const [name, value] of Object.entries({ userID: uid, userSig: token })) body.append(name, value)
  body.append('file', file)
  const reply = await fetch(`${origin}/messaging/files`, { method: 'POST', body })
  const { access_url: url } = (await reply.json()) as { access_url: string }
  // The message holds just the address of the uploaded file; the child's page has to fetch the
  // picture itself.
  messaging.write(classmate, channel, { type: 'image', images: [{ sizeType: 1, url }] })
}

/** The teacher's chat is still there, hidden. */
const group = '.chat:last-of-type'

test('the children meet at the round table, and queue for the microphone', async ({
  service,
  startApp,
  open,
}) => {
  const { control } = service
  const { liveClass, messaging, lessons } = control.areas
  lessons.classmates.push({ id: 2004, nickname: '小宝' }, { id: 2005, nickname: '朵朵' })
  const app = await startApp({ screen: [1280, 800] })
  const { id, page, classmatePage, room } = await startClass({
    service,
    app,
    open,
    before: child => child.evaluate(saveEnergy),
  })
  const student = `u-${id}`
  const channel = `room-${room}`
  messaging.setGroup(channel, [student, classmate, 'u-2002'])
  messaging.write(teacher, student, '待会儿我们一起讨论')

  messaging.command(teacher, student, { type: 'VIDEO', id: 31, name: '小猫学走路', sequenceNumber: 1 })
  const time = () => page.$eval(film, element => (element as HTMLVideoElement).currentTime)
  // The film must really be running before the table begins, or its standing still later would
  // prove nothing.
  await page.waitForFunction(
    selector => (document.querySelector<HTMLVideoElement>(selector)?.currentTime ?? 0) > 1,
    { polling: 100 },
    film,
  )
  // What is being told to the teacher ends before the others are heard.
  await page.locator('[title="点击说话"]').click()
  // A counter other than 00:00 shows that the recording has begun. The table then interrupts it,
  // and it turns up at the end as a voice note in the teacher's chat.
  await page.waitForSelector('::-p-xpath(//*[@title="点击结束"][.!="00:00"])')

  // 2009 is not in the class: its seat stays empty.
  liveClass.table(id, roundTable.begin(2001, id, 2009, 2002, 2003, 2004, 2005))
  await sees(page, '邀请加入圆桌讨论')
  await picture(page, 'round-table-invitation')
  await sees(page, '抢麦环节')
  const pictureOf = (title: string) => page.evaluate(lookAt, `section [title="${title}"]`)
  await expect.poll(() => pictureOf('1号的画面')).toEqual(['320x240', true])
  await expect.poll(() => pictureOf('2号的画面')).toEqual(['320x240', true])
  await expect.poll(() => pictureOf('教师摄像头')).toEqual(['320x240', true])
  // 2002 sits on the fourth place.
  liveClass.setRoom(id, { groupChatList: [{ id: 2002, auto_check_camera: 0, auto_check_mic: 1 }] })
  await sees(page, '没有摄像头')
  // Numbers follow the order of the ids given at the start: 2001 is 1, the child 2, 2009 would be
  // 3, and 2002 is 4. The missing child leaves a gap; the others do not move up.
  expect(await page.$$eval('.number', marks => marks.map(({ textContent }) => textContent))).toEqual([
    '编号1',
    '编号2',
    '编号4',
    '编号5',
    '编号6',
    '编号7',
  ])
  // Noted once the table stands, and compared after the chatting: the film must not have gone on
  // meanwhile.
  const stopped = await time()

  messaging.write(classmate, channel, '大家好，我是小雨')
  await expect.poll(() => said(page)).toEqual(['大家好，我是小雨'])
  // A photo shows, and grows. A drawing could keep the page busy for minutes.
  await sendPicture(
    service,
    channel,
    new File([(await page.screenshot()) as Uint8Array<ArrayBuffer>], '小雨.png'),
  )
  await page.locator(`${group} .image .shown`).click()
  await click(page, '关闭')
  const drawing =
    '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><rect width="90" height="90"/></svg>'
  await sendPicture(service, channel, new File([drawing], '小雨.svg'))
  // The drawing was uploaded like the photo, but the chat shows it as failed.
  await page.waitForSelector(`${group} .image .failed`)
  await page.locator(`${group} [title="打字"]`).click()
  await page.locator(`${group} textarea`).fill('你好呀')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => messaging.arrived(classmate).flatMap(({ elements }) => elements))
    .toContainEqual({ type: 'text', text: '你好呀' })
  await picture(page, 'round-table')
  expect(await time()).toBe(stopped)

  const classmateHears = () => classmatePage.evaluate(countVoices, `#audio-${student}`)
  // The child is at the table but not at the microphone, so the classmate hears nothing. The count
  // turns to 1 after the child is put in the centre.
  expect(await classmateHears()).toBe(0)
  // Two children are already waiting, at times 0 and 1, so the child who raises a hand next is
  // third.
  liveClass.setRoom(id, {
    rRaiseList: [2002, 2003].map((userId, index) => ({ userId, timeStamp: index })),
  })
  // The button stays in reach while the teacher's screen covers the table.
  liveClass.setRoom(id, { screenShareList: [id] })
  await sees(page, '老师已经开启屏幕分享模式')
  await picture(page, 'round-table-screen')
  // The chat gives way to the screen, and the button moves with it.
  await page.waitForFunction(() => {
    const button = document.querySelector('.microphone:not(.aside)')
    // While there is no such button the result is undefined, not 0, so this waits for the button
    // to appear as well as for its movement to end.
    return button?.getAnimations().length === 0
  })
  await page.locator('[title=举手要麦]').click()
  liveClass.setRoom(id, { screenShareList: [] })
  await sees(page, '你的麦序：第3位')
  await picture(page, 'round-table-queue')
  liveClass.table(id, roundTable.connect(id))
  liveClass.table(id, roundTable.center(student))
  await sees(page, '已上麦')
  await expect.poll(classmateHears).toBe(1)
  await picture(page, 'round-table-microphone')
  liveClass.table(id, roundTable.center(teacher))

  // Noted before the muting. The text typed under the ban must not raise this count, which is
  // compared after the reload.
  const sent = messaging.arrived(classmate).length
  liveClass.table(id, roundTable.mute(id))
  await sees(page, '老师已开启禁言')
  await page.focus(`${group} textarea`)
  await page.keyboard.type('可以说话吗')
  await page.keyboard.press('Enter')
  await picture(page, 'round-table-muted')

  // As the child's own button does it: the work is kept, and the room left, before the page goes.
  await Promise.all([page.waitForNavigation(), page.evaluate(() => window._reload?.())])
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  await sees(page, '抢麦环节')
  // The child returns straight to the table, without a second invitation.
  expect(await page.$('[role=alertdialog]')).toBeNull()
  await expect.poll(() => pictureOf('1号的画面')).toEqual(['320x240', true])
  expect(messaging.arrived(classmate)).toHaveLength(sent)

  messaging.write(teacher, student, '说得真好！')
  liveClass.table(id, roundTable.end())
  // The length of a voice note in seconds, such as 3".
  const note = expect.stringMatching(/^\d+"$/)
  // Bubbles that are hidden do not count, so the list also shows that the table's chat is gone and
  // the teacher's is back.
  await expect.poll(() => said(page)).toEqual(['待会儿我们一起讨论', note, '说得真好！'])
  expect(await page.evaluate(() => document.body.innerText)).not.toContain('抢麦环节')
  expect(await page.evaluate(() => localStorage.getItem('inRoundTableModel'))).toBeNull()
  await picture(page, 'round-table-over')
}, 300_000)
