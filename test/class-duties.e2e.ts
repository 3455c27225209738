/*
 * Follows a student's class window through its duties around the lesson: checking devices,
 * reporting on the computer, sending heartbeats, saving on close, and fetching or finding the
 * lesson's video. The first test runs through three checks, and the service's list of check
 * records grows by one with each, so its length tells whether a check took place. A second page
 * joins the same room as the teacher, to see whether the student's camera really arrives. The
 * second test compares which film parts are requested before and during play, then puts the film
 * on the disk and plays it from there.
 */
import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { type DeviceReport, SocketEvent } from '#common/school/class-socket'
import type { RoomEntry } from '#common/school/media-room'
import type { IdePage } from '#ide/gui/page'
import { account as teacher } from '#service/teacher'
import { pressClose, reload } from '#test/harness/app'
import { takePart } from '#test/harness/class-people'
import { drawPictures } from '#test/harness/heavy-project'
import { hurryWaits } from '#test/harness/hurry'
import { lookAt } from '#test/harness/look-at'
import { click, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { PersonPage } from './pages/teacher'

declare const person: PersonPage

/** Answers the five steps as a child with good devices does. */
async function passCheck(page: Page, name: string): Promise<void> {
  // Several steps are answered by the same button, so each press waits for its own question first;
  // otherwise it could still hit the step before. The name keeps the pictures of the two runs
  // apart.
  await sees(page, '请点击开始检测按钮')
  await picture(page, `${name}-microphone`)
  await click(page, '开始检测')
  await sees(page, '能否清晰看到摄像头画面？')
  // videoWidth is 0 until the camera delivers, so the picture is not taken of an empty frame.
  await page.waitForFunction(
    () => document.querySelector<HTMLVideoElement>('[role=dialog] video')?.videoWidth,
  )
  await picture(page, `${name}-camera`)
  await click(page, '是')
  await page.locator('[role=dialog] [title="播放"]').click()
  await sees(page, '是否可以清晰听到声音?')
  await picture(page, `${name}-speaker`)
  await click(page, '是')
  await sees(page, '视频播放是否流畅播放？')
  await picture(page, `${name}-video`)
  await click(page, '是')
  await sees(page, '测速完成')
  await picture(page, `${name}-network`)
}

/** How many pictures the second sprite of the open project has. */
async function countPictures(page: Page): Promise<number> {
  const frame = page.frames().find(candidate => candidate.name() === 'ideIframe')
  // A missing frame or vm gives 0, which lets the count be polled while a window is still loading.
  return (
    frame?.evaluate(() => {
      const { vm } = (globalThis as unknown as IdePage).store?.getState().scratchGui ?? {}
      return vm ? JSON.parse(vm.toJSON()).targets[1].costumes.length : 0
    }) ?? 0
  )
}

test('a class window checks the devices, keeps in touch and closes with care', async ({
  service,
  startApp,
  open,
}) => {
  const { account, classDuties, classEntry, lessons, liveClass, messaging, rtc } = service.control.areas
  const id = account.first.id
  const student = `u-${id}`
  // The same event carries different partial reports, some with deviceStatus and others with
  // memory and cpu, so readers pick by field.
  const reports = () =>
    liveClass.messages
      .filter(({ event }) => event === SocketEvent.DEVICE_CHANGE)
      .map(({ data }) => data as Partial<DeviceReport>)
  // In seconds, and set before the window opens. The pauses between beats are held against it
  // further down.
  classDuties.interval = 5
  // It holds the camera when the teacher has the devices checked again.
  classEntry.client_config.trtc_model = 'electron'

  const [lesson] = lessons.set(id, [{ startsIn: -60_000, title: '小猫捉迷藏' }])
  const app = await startApp({ newComputer: true, screen: [1280, 800] })
  const main = await app.page('main')
  await main.evaluate(() => localStorage.setItem('firstCheckDevice', '1'))
  const page = await joinLesson(app, service)
  await passCheck(page, 'class-check')
  const summary = await page
    .waitForSelector('[role=dialog] h3')
    .then(title => title!.evaluate(({ textContent }) => textContent))
  await picture(page, 'class-check-result')
  await click(page, '提交')
  await expect.poll(() => classDuties.records).toHaveLength(1)
  const { device_info } = classDuties.records[0]!
  expect(device_info).toMatchObject({ summary, mic: 1, camera: 1, audio: 1, webgl: 1, summary_level: 1 })
  // Speed and network quality differ from run to run, so the values are taken from the stored
  // record, and the report over the socket must repeat them.
  const { network, upload_speed: uploadSpeed } = device_info
  await expect
    .poll(() => reports().find(({ deviceStatus }) => deviceStatus)?.deviceStatus)
    .toMatchObject({ mic: 1, camera: 1, audio: 1, network, uploadSpeed, summaryLevel: 1 })

  const teacherPage = await open('test/pages/teacher.html')
  await teacherPage.waitForFunction(() => 'person' in globalThis)
  // The teacher enters with the course of this lesson as the room, the same number that the
  // heartbeats name as roomId.
  await teacherPage.evaluate((entry: RoomEntry) => person.enter(entry), rtc.entry(teacher, lesson!.course))
  const teacherSees = () => teacherPage.evaluate(lookAt, `#video-${student}`)
  await expect.poll(teacherSees).toEqual(['320x240', true])

  // The test film has been seen for its 15 s once.
  await page.evaluate(hurryWaits, { 15000: 1000 })
  messaging.command(teacher, student, { type: 'STUDENT_DEVICE', value: 'check' })
  await passCheck(page, 'class-check-again')
  await click(page, '提交')
  await expect.poll(() => classDuties.records).toHaveLength(2)
  expect(classDuties.records[1]!.device_info).toMatchObject({ camera: 1, auto_check_camera: 1 })
  // The same picture as before the check: the camera must be back in the room once the second
  // check is over.
  await expect.poll(teacherSees).toEqual(['320x240', true])

  // Meanwhile the computer was told of every 10 s, and the service sets the pace of the heartbeats.
  await expect
    .poll(() => reports().filter(({ memory, cpu }) => memory?.total && cpu?.usage.length).length)
    .toBeGreaterThan(1)
  // The first entry is the time of the first beat itself and the second is the pause after it;
  // slice(2) drops both. Beats at 1000, 3000, 8000 and 13000 give 1000, 2000, 5000, 5000, of which
  // 5000, 5000 remain. The limit of 4900 leaves 100 ms for timers.
  const pauses = classDuties.beats.map(({ at }, index, all) => at - (all[index - 1]?.at ?? 0)).slice(2)
  expect(Math.min(...pauses)).toBeGreaterThan(4900)
  expect(classDuties.beats.at(-1)).toMatchObject({ student: id, roomId: lesson!.course })

  // The same lesson is not checked twice.
  const ide = page.frames().find(candidate => candidate.name() === 'ideIframe')!
  await ide.evaluate(drawPictures, 3)
  const pictures = await countPictures(page)
  // Closing is tried twice: the first answer keeps the window, the second saves the work and lets
  // it go.
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await picture(page, 'class-closing')
  await click(page, '取消')
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await click(page, '确定')
  await sees(page, '保存成功')
  await app.windows('main')

  // Taken before the class is opened again, so the later checks count only the joins that follow.
  const joins = liveClass.joins.length
  await click(await app.page('main'), '上课')
  const again = await app.page('class')
  await sees(again, '正式开始上课啦')
  // The pictures drawn before closing must come back with the saved work.
  await expect.poll(() => countPictures(again)).toBe(pictures)
  await click(again, '确认')
  await expect.poll(() => liveClass.joins.length).toBe(joins + 1)
  expect(classDuties.records).toHaveLength(2)

  // The next lesson measures the network alone.
  lessons.set(id, [{ startsIn: -60_000, title: '小猫学画画' }])
  await reload(again)
  await sees(again, '《小猫学画画》')
  await click(again, '确认')
  await sees(again, '网络检测')
  await picture(again, 'class-check-network-only')
  // The third record arrives without a press on the submit button, unlike the two before.
  await expect.poll(() => classDuties.records).toHaveLength(3)
  expect(classDuties.records[2]!.device_info).toMatchObject({ summary: '本次为自动网络检测', mic: 1 })
  await expect.poll(() => liveClass.joins.length).toBe(joins + 2)
}, 400_000)

test('a lesson’s video begins with what was loaded ahead, or comes from the disk', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, messaging } = control.areas
  const id = account.first.id
  const video = { id: 31, type: 'MAIN' as const, name: '小猫捉迷藏' }
  const [lesson] = lessons.set(id, [
    { startsIn: -60_000, title: '小猫捉迷藏', courseFields: { videos: [video] } },
  ])
  const app = await startApp()
  const page = await joinLesson(app, service)
  const asked = () => control.received(/lesson-\d+\.ts$/).map(({ path }) => path.replace('/media/', ''))
  const first = ['lesson-0.ts', 'lesson-1.ts', 'lesson-2.ts']
  // These parts are requested before the teacher plays anything.
  await expect.poll(asked).toEqual(first)
  // The type stands after the spread so that VIDEO replaces the MAIN of the lesson's own entry.
  const play = () => messaging.command(teacher, `u-${id}`, { ...video, type: 'VIDEO', pauses: [] })
  play()
  const time = () =>
    page.evaluate(() => document.querySelector<HTMLVideoElement>('.player video')?.currentTime ?? 0)
  await expect.poll(time).toBeGreaterThan(1)
  await expect.poll(() => asked().length).toBeGreaterThan(3)
  // Each of the first parts may be requested only once. Were lesson-0.ts fetched again for
  // playing, it would appear twice here.
  expect(asked().filter(name => first.includes(name))).toEqual(first)

  // The portal has downloaded the course meanwhile.
  const folder = join(app.folder, 'courseware', String(lesson!.course))
  mkdirSync(folder, { recursive: true })
  copyFileSync(join(import.meta.dirname, '../service/media/films/meadow.mp4'), join(folder, 'lesson.mp4'))
  // The file alone is not all: the store must also list it as complete for this course. The course
  // is handed over as an argument because the function runs in the page.
  await page.evaluate(course => {
    const complete = [{ id: course, success: ['lesson.mp4'] }]
    tavomiDesktop!.store('courseware').set('data', { complete, errors: [], queue: [] })
  }, lesson!.course)
  // The new page starts without a video, so time falls back to 0 and passing 1 s means that the
  // film plays afresh.
  await reload(page)
  await takePart(page, service)
  play()
  await expect.poll(time).toBeGreaterThan(1)
  expect(await page.$eval('.player video', player => (player as HTMLVideoElement).currentSrc)).toContain(
    `/courseware/${lesson!.course}/lesson.mp4`,
  )
})
