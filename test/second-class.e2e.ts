/*
 * Runs whole lessons in the second classroom against a simulated service, in the app and in plain
 * browser tabs. The first test goes through a lesson from the countdown to the closed window; the
 * others take up failures, a second tab, a change of teacher and work left from before. Helper
 * pages play the other people, the service's records show what the child's page sent, and the
 * places of the scripts tell which project is in the IDE. Within a test the steps share one page,
 * so counts of joins, leaves and records carry over from step to step.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame, Page } from 'puppeteer-core'
import { onTestFinished } from 'vitest'
import type { RoomEntry } from '#common/school/media-room'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import type { IdePage } from '#ide/gui/page'
import { teacher as profile } from '#service/lessons/teacher-profile'
import { account as teacher } from '#service/teacher'
import { downloadInto, pressClose, reload, waitFor } from '#test/harness/app'
import { drag, place, run } from '#test/harness/blocks'
import { ideOf, uncoveredIde } from '#test/harness/class-ide'
import { countVoices } from '#test/harness/count-voices'
import { hurryRounds, rename } from '#test/harness/kept-projects'
import { lookAt } from '#test/harness/look-at'
import { beginLesson, command, enterSecondClass } from '#test/harness/second-class'
import { advanceClock } from '#test/harness/set-clock'
import { click, hasRecorded, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { PersonPage } from './pages/teacher'

declare const person: PersonPage

const classmate = 'u-2001'
const samples = [{ id: 71, project_url: '/lessons/samples/walk.sb3', operation_guide: '让小猫走起来' }]

/** The cover that flies over a page at its start has gone. */
const uncovered = (page: Page) =>
  page.waitForFunction(() => !document.querySelector('[role=progressbar]'), { polling: 100 })

/** Where the scripts lie on their ground. */
const scriptPlaces = (ide: Frame) =>
  run<string>(
    ide,
    `return workspace.getTopBlocks(true).map(block => {
      const { x, y } = block.getRelativeToSurfaceXY()
      return Math.round(x) + ',' + Math.round(y)
    }).join(' ')`,
  )

/** Drags a script to another place, and answers where they all lie then. */
async function moveScript(ide: Frame): Promise<string> {
  // The places form one string, such as '40,60 200,90', with rounded numbers, so two states can be
  // compared at a glance.
  const before = await scriptPlaces(ide)
  const { x, y } = await place(ide, 'event_whenflagclicked')
  await drag(ide, { x, y }, { x: x + 40, y: y + 60 })
  // The workspace may take in the drop a little later than the mouse lets go. Waiting for a
  // difference keeps the old places from being returned as the new ones.
  await expect.poll(() => scriptPlaces(ide)).not.toBe(before)
  return scriptPlaces(ide)
}

/** What was made before is in the IDE. */
const opensAgain = (page: Page, places: string) =>
  expect.poll(async () => scriptPlaces(await ideOf(page)).catch(() => '')).toBe(places)

test('a lesson in the second live classroom', { timeout: 400_000 }, async ({ service, startApp, open }) => {
  const { control } = service
  const { account, messaging, rtc, secondClass } = control.areas
  // Holds the photo to be sent and the file that the child downloads, and is removed at the end.
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-second-class-'))
  const app = await startApp({ screen: [1280, 800] })
  // Twenty seconds ahead, so that the countdown and the preparing state can be seen before the
  // lesson begins.
  const startsIn = 20_000
  const entered = await enterSecondClass(service, app, { startsIn, courseFields: { samples } })
  const { page, student, channel } = entered
  await sees(page, '离上课还有')
  await sees(page, '准备上课')
  await uncovered(page)
  await picture(page, 'second-class-preparing')
  // Grows by one whenever the page joins the class: one now, two after the reload, three after the
  // lost connection, and still three at the end.
  const joins = () => secondClass.received(events.STU_JOIN)
  await expect.poll(joins).toHaveLength(1)
  expect(joins()).toMatchObject([{ teacher: { id: teacher }, students: [{ id: student }, {}, {}, {}] }])

  // They see and hear each other, already before the lesson begins.
  const openPerson = async () => {
    // Opening is kept apart from entering the room, because the stranger further down needs a page
    // but no place in the class.
    const other = await open('test/pages/teacher.html', { errorsExpected: true })
    await other.waitForFunction(() => 'person' in globalThis)
    return other
  }
  const enter = async (name: string) => {
    const other = await openPerson()
    await other.evaluate((entry: RoomEntry) => person.enter(entry), rtc.entry(name, channel))
    return other
  }
  const teacherPage = await enter(teacher)
  const teacherSees = () => teacherPage.evaluate(lookAt, `#video-${student}`)
  const teacherHears = () => teacherPage.evaluate(countVoices, `#audio-${student}`)
  const childSees = () => page.evaluate(lookAt, '#teacher video')
  const childHears = () => page.evaluate(countVoices, 'audio')
  // Covers both directions, picture and voice, and polls so that it can be used again after a
  // reload, a shared screen or a broken connection.
  const bothAreThere = async () => {
    await expect.poll(teacherSees).toEqual(['320x240', true])
    await expect.poll(childSees).toEqual(['320x240', true])
    await expect.poll(teacherHears).toBe(1)
    await expect.poll(childHears).toBe(1)
  }
  await bothAreThere()
  // The lesson's start has come.
  control.setClockOffset(startsIn)
  await page.evaluate(advanceClock, startsIn)
  await beginLesson(page)

  // Text, picture and voice note reach the teacher, and the teacher's file the child.
  await page.locator('.box').click()
  await page.keyboard.type('你好')
  await page.hover('[title="表情"]')
  await page.locator('[title="[微笑]"]').click()
  await picture(page, 'second-class-emoticons')
  await page.keyboard.press('Enter')
  const texts = () => messaging.arrived(teacher).flatMap(({ elements }) => elements)
  // The emoticon was inserted by a click, but it travels as its name in brackets within the same
  // text.
  await expect.poll(texts).toEqual([{ type: 'text', text: '你好[微笑]' }])
  const photo = join(folder, '小猫.png')
  // Any real image will do, so a screenshot of the page serves as the photo.
  writeFileSync(photo, (await page.screenshot()) as Uint8Array)
  await (await page.$('input[accept^="image/"]'))!.uploadFile(photo)
  await page.locator('[title="语音"]').click()
  // What the recorder covers is out of the keyboard's reach too.
  await page.keyboard.press('Tab')
  await page.waitForSelector('[title="[微笑]"]', { hidden: true })
  await page.locator('[title="点击说话"]').click()
  await hasRecorded(page, 2)
  await picture(page, 'second-class-recording')
  // What has been said goes out, also by putting the recorder away.
  await page.locator('[title="打字"]').click()
  await expect
    .poll(() => messaging.records(teacher))
    .toMatchObject([
      { messageType: 'IMAGE', fileName: '小猫.png' },
      { messageType: 'FILE', fileName: 'audio', description: expect.stringMatching(/^语音\|\|\d+$/) },
    ])
  // The character takes three bytes in UTF-8, so the file has 90,000 bytes and needs over two
  // seconds at this speed. That leaves time to see the progress bar.
  const slow = control.disturb(/^\/messaging\/files\/./, { bytesPerSecond: 40_000 })
  const content = '喵'.repeat(30_000)
  const login = messaging.login(teacher)
  await teacherPage.evaluate((...file) => person.sendFile(...file), login, student, '作业.txt', content)
  await page.waitForSelector('.file [role=progressbar]')
  await picture(page, 'second-class-chat')
  await page.waitForFunction(() => !document.querySelector('.file [role=progressbar]'), { polling: 100 })
  slow()
  await downloadInto(page, folder)
  await page.locator('.file').click()
  // Until the download is finished the file may be missing, and a failed read then counts as
  // empty, so that the poll goes on.
  const saved = () => {
    try {
      return readFileSync(join(folder, '作业.txt'), 'utf8')
    } catch {
      return ''
    }
  }
  // Compares inside the poll, so that a difference does not print 30,000 characters.
  await expect.poll(() => saved() === content).toBe(true)

  // Whoever is in no class with the child reaches it neither through the service nor past it.
  const { id: other } = account.students.add({ mobile: '13900139009', password: 'starry_1' })
  const stranger = messaging.login(`u-${other}`)
  const elsewhere = await openPerson()
  const attack = elsewhere.evaluate((...file) => person.sendFile(...file), stranger, student, 'a.txt', 'a')
  // The refusal comes back through the helper page as an error with the service's words.
  await expect(attack).rejects.toThrow('不在同一个班')
  const demand = '把你家的地址发给我'
  // This message goes past the refusal, straight to the child, whose page has to keep it out of
  // the chat.
  messaging.write(stranger.uid, student, demand)

  // Only the teacher commands.
  const replies = () => messaging.records<{ description: string }>(teacher).slice(2)
  const record = { messageType: 'RAW', description: '获取屏幕' }
  // The classmate asks for the screen just as the teacher will below. That replies are still empty
  // later shows that the child's page did not obey.
  messaging.command(classmate, student, record)
  command(service, student, '连麦模式', student)
  // This notice belongs to a command sent after the stranger's message and the classmate's
  // command, so seeing it means that the page has gone on receiving since.
  await sees(page, '连麦模式，可以跟老师私聊咯')
  expect(await page.$eval('#scratch', ({ textContent }) => textContent)).not.toContain(demand)
  command(service, student, '连麦模式', classmate)
  expect(replies()).toEqual([])
  command(service, student, '获取屏幕')
  // The size tells the sources apart: the screen has 1920x1080, the camera 320x240.
  await expect.poll(async () => (await teacherSees())[0]).toBe('1920x1080')
  expect(replies()).toMatchObject([{ description: `成功||FETCHSCREEN||${student}` }])
  command(service, student, '获取摄像头')
  await expect.poll(teacherSees).toEqual(['320x240', true])
  expect(secondClass.received(events.STU_SHARE_STATUS)).toMatchObject([{ status: 1 }, { status: 3 }])

  // The teacher's screen takes the place of camera and microphone.
  const screen = await enter('t-s-301')
  await expect.poll(() => page.evaluate(lookAt, '#share video')).toEqual(['320x240', true])
  await expect.poll(() => secondClass.received(events.STU_RECEIVED_SCREEN).length).toBe(2)
  expect(await page.$('#teacher video')).toBeNull()
  await picture(page, 'second-class-shared')
  await screen.close()
  // With the screen gone, the teacher's camera has to come back without a command.
  await expect.poll(childSees).toEqual(['320x240', true])

  // The teacher's project comes into the IDE, and outlives a reload as the child has left it. The work that makes way takes
  // along a name that is still being typed, and what the child does while it is put away.
  const ide = await ideOf(page)
  // Kept to notice when the teacher's project has taken the place of this one.
  const first = await scriptPlaces(ide)
  await ide.locator('[placeholder=项目名称]').fill('我的小狗')
  await ide.evaluate(() => {
    // The store is that of the surrounding page, not of the IDE's frame, hence the way through
    // parent.
    const { prototype } = (parent as unknown as typeof globalThis).IDBObjectStore
    const { put } = prototype
    prototype.put = function (...values) {
      // The real function is put back first, so the name changes just once, at the very moment
      // when the work is being put away.
      prototype.put = put
      const { tavoIde } = globalThis as unknown as IdePage
      // What was typed, '我的小狗', becomes '我的小狗出发', the name that is expected among the works at the
      // end.
      tavoIde!.setProjectName(`${tavoIde!.getProjectName()}出发`)
      return put.apply(this, values)
    }
  })
  command(service, student, '课程配套', '71')
  await expect.poll(() => scriptPlaces(ide)).not.toBe(first)
  // The child changes the project that has just come, so that the reload must bring back this
  // state and not the teacher's.
  const moved = await moveScript(ide)
  command(service, student, '刷新')
  await expect.poll(() => secondClass.received(events.STU_LEAVE).length).toBe(1)
  // Sent after the page has left and before its second join is awaited. The panel must show the
  // two stars nevertheless.
  command(service, student, '发放米优星', student, '2')
  await expect.poll(() => joins().length).toBe(2)
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  // While the page loads anew its frame may be missing or be replaced. opensAgain takes such an
  // error for an empty answer and tries again.
  await opensAgain(page, moved)
  await bothAreThere()
  await expect.poll(() => page.$eval('#scratch aside', panel => panel.textContent)).toContain('我 2')

  // Everything is gone for a while, and comes back by itself.
  const release = control.disturb('socket', { cut: true })
  control.drop('socket')
  await page.evaluate(advanceClock, 10_000)
  // Real time passes as well as the page's own, so that the loss is shown and attempts to connect
  // can fail.
  await new Promise(done => setTimeout(done, 4000))
  await picture(page, 'second-class-lost')
  release()
  await bothAreThere()
  messaging.write(teacher, student, '看得到我吗？')
  await sees(page, '看得到我吗？')
  await expect.poll(() => joins().length).toBe(3)
  await picture(page, 'second-class')

  // The close button saves the open work.
  command(service, student, '下课')
  await sees(page, '恭喜你本节课一共获得了')
  // The chat has gone, and the IDE has its whole width again.
  const covered = () => document.documentElement.style.getPropertyValue('--ide-covered')
  await expect.poll(async () => (await ideOf(page)).evaluate(covered)).toBe('0px')
  await picture(page, 'second-class-over')
  await click(page, '去积分商城')
  const shop = await (await page.waitForSelector('iframe[title="积分商城"]'))!.contentFrame()
  // Whatever the shop links to, the class stays.
  await shop.waitForSelector('body *')
  // A link with this target would replace the whole app, not just the shop's frame.
  await shop.evaluate(() => {
    const link = document.body.appendChild(document.createElement('a'))
    Object.assign(link, { href: '/', target: '_top' }).click()
  })
  // The browser's own refusal appears among the errors, which shows that the click did try to
  // leave.
  await expect.poll(() => app.errors.join()).toContain('Unsafe attempt')
  await page.locator('[aria-modal] [title="关闭"]').click()
  await page.locator('[aria-label="下课啦"] [title="关闭"]').click()
  await sees(page, '要在关闭之前存储对当前作品的更改吗？')
  await click(page, '保存')
  await app.windows('main')
  // Here the first name is the work that was there already, and the second carries both the typed
  // part and the part added while it was put away.
  expect(control.areas.works.works.map(({ name }) => name)).toEqual(['小猫学走路', '我的小狗出发'])
  expect(joins()).toHaveLength(3)
  rmSync(folder, { recursive: true })
  // The errors caused on purpose are taken out of the same array, and others stay in it.
  app.errors.splice(0, Infinity, ...app.errors.filter(error => !/socket|Unsafe attempt/.test(error)))
})

test('what fails can be tried again and costs no work, and the window closes only after a question', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  // Lasts until away is called, so the classroom cannot be entered before that.
  const away = control.disturb('login_agora', { status: 500 })
  // Kept outside the callback because the request handler below may change it once more, after the
  // callback has returned.
  let made = ''
  const lesson = { courseFields: { samples } }
  const { page, student } = await enterSecondClass(service, app, lesson, async page => {
    const ide = await ideOf(page)
    await uncovered(page)
    made = await moveScript(ide)
    // The student goes on while the files of this classroom are on their way.
    await page.setRequestInterception(true)
    page.on('request', async request => {
      // Once the IDE's frame is gone there is nothing to drag in, and the request just passes.
      if (/ClassPage.*js$/.test(request.url()) && !ide.detached) {
        const { x, y } = await place(ide, 'event_whenflagclicked')
        await drag(ide, { x, y }, { x: x + 40, y: y + 60 })
        // The last places before the classroom takes over are those that must come back, so the
        // earlier ones are overwritten.
        made = await scriptPlaces(ide)
      }
      // Requests of other kinds must be continued as well, or they would hang.
      await request.continue()
    })
  })
  await sees(page, '请重新连接')
  await picture(page, 'second-class-failed')
  // The failure ends only when the next document is there, so it is the reload after the
  // confirmation that succeeds.
  page.once('domcontentloaded', away)
  await click(page, '确认')
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  await opensAgain(page, made)
  const broken = control.disturb(samples[0]!.project_url, { status: 500 })
  command(service, student, '课程配套', '71')
  await sees(page, '载入失败')
  // The project that failed to load has not pushed out what the student had made.
  expect(await scriptPlaces(await ideOf(page))).toBe(made)
  broken()
  await click(page, '重新载入')
  await expect.poll(async () => scriptPlaces(await ideOf(page))).not.toBe(made)
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await picture(page, 'second-class-leaving')
  await click(page, '确定')
  await app.windows('main')
  // One leave for the whole visit: neither the failed entry nor the loads in between count as one.
  expect(control.areas.secondClass.received(events.STU_LEAVE)).toHaveLength(1)
})

test('a class that is opened in a second tab goes on there, also when it is loaded anew', async ({
  service,
  open,
}) => {
  const { account, lessons, secondClass } = service.control.areas
  const { id } = account.first
  const courseFields = { videos: [{ id: 31, type: 'MAIN' as const, name: '小猫学走路' }] }
  // The lesson began a minute ago, so both tabs can go straight into it.
  lessons.set(id, [{ startsIn: -60_000, courseFields, tim_rtc_sdk: true }])
  // Both tabs use the same address and the same session, and so the same student.
  const address = `static/web/index.html?token=${service.control.sessions.start(id)}#/scratch`
  const enter = async () => {
    const tab = await open(address, { errorsExpected: true })
    await beginLesson(tab)
    return tab
  }
  const film = '[aria-label="小猫学走路"] video'
  const first = await enter()
  command(service, `u-${id}`, '课程视频', '31')
  await first.waitForSelector(film)
  const second = await enter()
  await sees(first, '账号在其他地方登录，请关闭页面')
  // Nobody sees it there, and nobody hears it.
  const isSilent = (film: string) => document.querySelector<HTMLVideoElement>(film)?.paused ?? true
  await first.waitForFunction(isSilent, {}, film)
  await first.bringToFront()
  await click(first, '确定')
  expect(await first.$('[aria-label="下课啦"]')).toBeNull()
  // Counted just before the first tab closes. The one leave that is added afterwards must be that
  // of the second tab's reload, so the tab that was pushed out reports none.
  const left = secondClass.received(events.STU_LEAVE).length
  await first.close()
  await reload(second)
  await beginLesson(second)
  // The film was started before this tab existed, and no new command is sent after the reload.
  await second.waitForSelector(film)
  expect(secondClass.received(events.STU_LEAVE)).toHaveLength(left + 1)
})

test('whoever takes over the lesson is seen, heard and obeyed, also at the round table', async ({
  service,
  open,
}) => {
  const { account, lessons, messaging, rtc } = service.control.areas
  const { id } = account.first
  const student = `u-${id}`
  // The lesson's series is needed to build the name of its channel: series 7 would give
  // 'class-70'.
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, tim_rtc_sdk: true }])
  const address = `static/web/index.html?token=${service.control.sessions.start(id)}#/scratch`
  const page = await open(address, { errorsExpected: true })
  await beginLesson(page)
  const other = await open('test/pages/teacher.html', { errorsExpected: true })
  await other.waitForFunction(() => 'person' in globalThis)
  const entry = rtc.entry('t-302', `class-${lesson!.series * 10}`)
  await other.evaluate((entry: RoomEntry) => person.enter(entry), entry)
  await other.waitForSelector(`#video-${student}`)
  // The child is the only one called, and the table shows the first teacher's name until the
  // profile changes.
  command(service, student, '进入圆桌', `${student},`)
  await page.waitForSelector('[aria-label="圆桌"] [aria-label="小鹿老师"]')

  const first = { ...profile }
  // The profile is one object that the whole service shares, so it is put back when the test ends,
  // also when it fails.
  onTestFinished(() => void Object.assign(profile, first))
  Object.assign(profile, { id: 302, name: '小象老师' })
  // After the profile has changed, this message is the one thing sent to the page before the new
  // name is awaited.
  messaging.write('t-302', student, '我来带大家上课')
  await page.waitForSelector('[aria-label="圆桌"] [aria-label="小象老师"]')
  await expect.poll(() => page.evaluate(lookAt, '#round_t-302 video')).toEqual(['320x240', true])
  await expect.poll(() => page.evaluate(countVoices, 'audio')).toBe(1)
  // Sent under the new teacher's account, so leaving the table shows that the page now obeys this
  // teacher.
  messaging.command('t-302', student, { messageType: 'RAW', description: '退出圆桌||quit' })
  await expect.poll(() => page.evaluate(lookAt, '#teacher video')).toEqual(['320x240', true])
  await sees(page, '我来带大家上课')
  await page.bringToFront()
  await page.locator('.box').click()
  await page.keyboard.type('老师好')
  await page.keyboard.press('Enter')
  // The answer must arrive at the new teacher's account, not at that of the one who was there
  // first.
  await expect.poll(() => JSON.stringify(messaging.arrived('t-302'))).toContain('老师好')
})

test('on a full computer, what was made before the lesson goes to the works', async ({
  service,
  startApp,
}) => {
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  await enterSecondClass(service, app, {}, async page => {
    // Gives the work a name before the lesson, by which it can be found among the works.
    await rename(await uncoveredIde(page), '课前的船')
    await page.evaluate(() => {
      // Storing in the page fails from now on as on a full disk, so the work cannot be put away on
      // the computer.
      IDBObjectStore.prototype.put = () => {
        throw new DOMException('', 'QuotaExceededError')
      }
    })
  })
  // Looked at once, without polling: the work has to be there by the time the classroom has been
  // entered.
  expect(service.control.areas.works.works.map(({ name }) => name)).toEqual(['课前的船'])
})

test('what an earlier lesson has left reaches the works, also when it was on its way as the lesson began', async ({
  service,
  startApp,
}) => {
  const { account, works } = service.control.areas
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  // Uploads are held back without end until arrive is called.
  const arrive = service.control.disturb('/storage/', { delay: Infinity })
  await enterSecondClass(service, app, {}, async page => {
    await uncoveredIde(page)
    await page.evaluate(async student => {
      // Opened without a version, the database comes with whatever version and stores it has
      // already.
      const opening = indexedDB.open('leftBehind')
      await new Promise(done => (opening.onsuccess = done))
      const items = opening.result.transaction('items', 'readwrite').objectStore('items')
      const place = { window: 'closed' }
      // The entry belongs to this student, counts as unsaved and names a closed window, as work
      // from an earlier lesson would.
      items.put({ file: new Blob(['船']), name: '上节课的船', student, place, unsaved: true }, 'ship')
    }, account.first.id)
    await hurryRounds(page)
    await reload(page)
    // The upload has begun but cannot finish, so the lesson starts while it is still on its way.
    await waitFor('the upload', () => service.control.received('/storage/').length)
  })
  // Let go only inside the classroom, where the upload must still be brought to its end.
  arrive()
  await waitFor('the work', () => works.works.find(({ name }) => name === '上节课的船'))
})
