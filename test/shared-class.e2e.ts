/*
 * Plays a live lesson between two real IDEs, one in the child's class window and one on a separate
 * page that acts as the teacher's, with the test service carrying changes between them. Changes
 * flow from child to teacher while the teacher watches, and the other way while the teacher shows
 * a project. The test's control object starts sessions, sends lesson commands, holds back or
 * breaks requests and keeps what was received. Steps of the first test build on the state left by
 * earlier ones, so their order matters: sharing, handing in, publishing, then shares that collide
 * with loading and with the end of class. The second test is independent and takes a child without
 * lessons to a recorded course.
 */
import { strFromU8, unzipSync } from 'fflate'
import type { Frame, Page } from 'puppeteer-core'
import { vi } from 'vitest'
import {
  classSocketPath,
  type HomeworkInfo,
  SnapshotStatus,
  SocketEvent,
  type WatchedProject,
} from '#common/school/class-socket'
import type { Course } from '#common/school/lesson'
import type { SentEvent } from '#ide/gui/mirror/capture'
import type { IdePage } from '#ide/gui/page'
import { account as teacher } from '#service/teacher'
import { patience } from '#test/harness/app'
import { drag, dragOut, place, press, run, withMotion } from '#test/harness/blocks'
import { ideOf, projectOpen } from '#test/harness/class-ide'
import { takePart } from '#test/harness/class-people'
import { walkingCat, walkTask } from '#test/harness/film-questions'
import { click, enterLesson, hasRecorded, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { choose, openFile, saved } from '#test/harness/two-ides'

/**
 * Functions given to evaluate run inside the browser, where the IDE page supplies this global. The
 * declaration only gives them a type; in Node the name has no value.
 */
declare const tavoIde: NonNullable<IdePage['tavoIde']>

/**
 * The first test stores this mobile value as the nickname and leaves the account's mobile empty,
 * so signing in there goes by nickname.
 */
const student = { mobile: '小雨滴', password: 'abcd1234' }

const course: Partial<Course> = {
  questions: [walkTask],
  samples: [{ ...walkingCat, operation_guide: '按绿旗' }],
}
/**
 * The pause at 2 has to be reached at normal speed: the wait for the publish button speeds the
 * video up only when currentTime is above 2.5.
 */
const video = { type: 'VIDEO', id: 31, name: '小猫学走路', pauses: [{ pause_time: 2, question_id: 74 }] }

/**
 * Packs the bytes into a data address, so that openFile can take a snapshot from memory in the
 * same way as a file behind a URL.
 */
const asAddress = (file: ArrayBuffer | Buffer) =>
  `data:application/zip;base64,${Buffer.from(file as ArrayBuffer).toString('base64')}`

/**
 * The opcode is pasted into the source text that runs in the IDE, so it must not contain a quote.
 */
const blocks = (ide: Frame | Page, opcode: string) =>
  run<number>(ide, `return workspace.getBlocksByType('${opcode}').length`)

const isFull = (ide: Frame | Page) => run(ide, 'return store.getState().scratchGui.mode.isFullScreen')

/** The blocks reach the project a frame later. */
const told = (ide: Frame | Page) =>
  ide.evaluate(() => new Promise(done => setTimeout(() => requestAnimationFrame(done), 100)))

test('teacher and child work together, and the child hands in and publishes the work', {
  timeout: 300_000,
}, async ({ service, startApp, open }) => {
  const { control } = service
  const { account, lessons, liveClass, messaging, works } = control.areas
  const { id } = account.students.add({ ...student, mobile: '', nickname: student.mobile, name: '小雨' })
  lessons.set(id, [{ startsIn: -60_000, title: '小猫学走路', courseFields: course }])
  // The sequence number comes from the service's clock and overrides one in the record, so
  // commands sent one after another carry numbers in step with time.
  const tell = (record: object) =>
    messaging.command(teacher, `u-${id}`, { ...record, sequenceNumber: control.now() })

  const app = await startApp({ screen: [1280, 800] })
  const main = await app.page('main')
  await signIn(main, service, student)
  await enterLesson(main)
  const page = await app.page('class')
  await withMotion(page)
  await takePart(page, service)
  await page.locator('aside [title="收起"]').click()
  const own = await ideOf(page)

  // The teacher's IDE, and what the class server brings there.
  const token = control.sessions.start(account.first.id)
  const other = await open(`static/ide/index.html?token=${token}`)
  await projectOpen(other)
  // Changes are chained on this promise, so each one is applied only after the one before it has
  // finished. A failed one leaves the chain rejected, and the next call of same reports it.
  let delivered: Promise<unknown> = Promise.resolve()
  liveClass.onIdeChange = (_student, change) => {
    delivered = delivered.then(() =>
      'type' in change
        ? openFile(other, change.type === 'url' ? String(change.data) : asAddress(change.data as ArrayBuffer))
        : other.evaluate(event => tavoIde.synCaptureEvent(event), change.data),
    )
  }
  // Gives the side that was edited time to pass its blocks on, then compares the saved projects of
  // both IDEs until they match. The chain is awaited inside the retry because further changes may
  // have joined it since the last try. The step's name appears in the failure message, as many
  // calls look alike.
  const same = async (step: string, from: Frame | Page = own) => {
    await told(from)
    await vi.waitFor(async () => {
      await delivered
      expect(await saved(other), step).toEqual(await saved(own))
    }, patience)
  }

  // The teacher watches.
  const watched = await liveClass.shareIde<WatchedProject>(id, { status: SnapshotStatus.snapshot, fps: 8 })
  expect(watched.redio).toMatchObject({ w: 1280 })
  // The captured events that follow are only changes, so the teacher's IDE must first hold the
  // project they start from.
  await openFile(other, asAddress(watched.data))
  await same('start')
  await dragOut(own, 'motion_movesteps', { x: 1000, y: 250 })
  await same('block')
  await own.evaluate(() => localStorage.setItem('library_guide', 'true'))
  for (const text of ['添加', '动物', '大熊猫', '确定']) await choose(own, text)
  // The stage counts as a target too: stage, first sprite and the added panda make three.
  await expect.poll(() => run(own, 'return vm.runtime.targets.length')).toBe(3)
  await same('sprite')
  // The comparison of saved projects does not tell whether a project is running, so this is read
  // from the VM of each side.
  const runs = (ide: Frame | Page) => run(ide, 'return vm.runtime.runningState')
  await press(own, '运行')
  await expect.poll(() => runs(other)).toBe(true)
  await press(own, '停止')
  await expect.poll(() => runs(other)).toBe(false)
  for (const text of ['文件', '新建', '确认']) await choose(own, text)
  // One target is the stage alone, so this waits until the new project has replaced the three
  // targets on the teacher's side as well.
  await expect.poll(() => run(other, 'return vm.runtime.targets.length')).toBe(1)
  await dragOut(own, 'control_wait', { x: 1000, y: 250 })
  await same('another project')

  // The teacher shows the own one.
  await dragOut(own, 'control_wait', { x: 1000, y: 400 })
  // What is still on its way would reach the teacher's own project.
  await same('another block')
  // The child's work as it was just before the first share. ownIsBack compares with it after each
  // way a share can end, so nothing may edit the child's own project until then.
  const project = await saved(own)
  const projectUrl = `${service.origin}/lessons/samples/walked.sb3`
  await other.evaluate(address => tavoIde.loadProject(address), projectUrl)
  const share = () => liveClass.shareIde(id, { status: SnapshotStatus.synsnapshot, projectUrl })
  expect(await share()).toEqual({ code: 0 })
  await sees(page, '老师分享中')
  let shown: Promise<unknown> = Promise.resolve()
  const repeat = (data: SentEvent) => liveClass.ask(id, SocketEvent.SCRATCH_CHANGE, { data })
  // Makes a Node function callable from the teacher's page. An event with n is sent once and its
  // failure is ignored. One without n is repeated until the child's side answers or patience runs
  // out, and later events queue behind it, which is how a block moved during the lost connection
  // still arrives.
  await other.exposeFunction('deliver', (event: SentEvent) => {
    shown = shown.then(async () => {
      // Nobody waits for what may be dropped.
      if (event.n) void repeat(event).catch(() => {})
      else await vi.waitFor(() => repeat(event), patience)
    })
  })
  await other.evaluate(() => {
    const wire = globalThis as unknown as { deliver(event: object): void }
    tavoIde.startCapture(event => wire.deliver(event), 200)
  })
  // A page in the background may get no animation frames, and told waits for one on the side that
  // is edited.
  await other.bringToFront()
  await drag(other, await place(other, 'looks_say'), { x: 1000, y: 600 })
  await same('shown', other)
  await picture(page, 'shared-ide')
  // The cut has to be in place before the connection is dropped, or the child's side could
  // reconnect at once and the drag would not fall into the gap.
  const back = control.disturb(classSocketPath, { cut: true })
  control.drop(classSocketPath)
  await drag(other, await place(other, 'looks_say'), { x: 900, y: 300 })
  // So long that it has tried to come back.
  await new Promise(done => setTimeout(done, 4000))
  back()
  // The first join was made on entering the lesson; the second proves that the class window came
  // back by itself.
  await expect.poll(() => liveClass.joins.length).toBe(2)
  await same('after the lost connection', other)
  await sees(page, '老师分享中')
  await press(other, '进入全屏')
  await expect.poll(() => isFull(own)).toBe(true)
  // From here on, changes in the teacher's IDE must not reach the child, as the test sends the
  // remaining events itself.
  await other.evaluate(() => tavoIde.stopCapture())
  const ownIsBack = async () => {
    await expect.poll(() => saved(own)).toEqual(project)
    // The teacher's full screen goes with the teacher's project.
    expect(await isFull(own)).toBe(false)
    expect(await page.evaluate(() => document.body.innerText)).not.toContain('老师分享中')
  }
  const another = `${service.origin}/lessons/samples/walk.sb3`
  // A second project is shown without ending the first share. The child's own work must still be
  // the one that returns, not the project shown first.
  await liveClass.shareIde(id, { status: SnapshotStatus.synsnapshot, projectUrl: another })
  expect(await saved(own)).not.toEqual(project)
  // Something of the teacher's is still on its way.
  const late = { assetId: 'a'.repeat(32), dataFormat: 'svg', name: '云' }
  const address = control.areas.assets.put(
    `${late.assetId}.svg`,
    '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>',
  )
  // The costume's picture is held back for three seconds. Once its request has been counted, the
  // share is ended, so the costume finishes loading when the child's own project is due back and
  // must not end up in it.
  control.disturb(address, { delay: 3000, times: 1 })
  void repeat({ eventType: 'addCostume', data: late } as SentEvent).catch(() => {})
  await expect.poll(() => control.received(address).length).toBe(1)
  void liveClass.shareIde(id, { status: SnapshotStatus.default }).catch(() => {})
  await ownIsBack()
  const missing = `${service.origin}/lessons/samples/missing.sb3`
  const answer = liveClass.shareIde(id, { status: SnapshotStatus.synsnapshot, projectUrl: missing })
  // The expectation is attached at once, so the rejection is already handled whenever it comes. It
  // is awaited only later, after the return of the child's work has been checked.
  const refused = expect(answer).rejects.toThrow()
  await sees(page, '老师分享中')
  // Polls by time because the teacher's page is in front, and the default polling depends on
  // animation frames.
  await page.waitForFunction(() => !document.body.innerText.includes('老师分享中'), { polling: 200 })
  await ownIsBack()

  // A task of the lesson is handed in. It is seen also by a child who was playing in full screen.
  await page.bringToFront()
  await press(own, '进入全屏')
  tell(video)
  await sees(page, '课堂任务')
  expect(await isFull(own)).toBe(false)
  await page.locator('[aria-label="课堂任务"] [title="关闭"]').click()
  await sees(page, '把视频再看一遍')
  await page.mouse.click(300, 500)
  await expect.poll(() => blocks(own, 'event_whenflagclicked')).toBe(1)
  await dragOut(own, 'motion_movesteps', { x: 1000, y: 400 })
  await told(own)
  await refused
  await picture(page, 'submit-button')
  await click(page, '提交作业')
  await sees(page, '填写爸爸或妈妈的手机号')
  await picture(page, 'set-phone')
  await click(page, '跳过')
  await sees(page, '确认提交作业吗？')
  // Slows the upload so that the message about handing in stays long enough to be seen and
  // pictured.
  const slow = control.disturb('/storage', { delay: 1500 })
  await click(page, '提交')
  await sees(page, '作业提交中，请耐心等待~')
  await picture(page, 'submitting')
  await sees(page, '提交成功！')
  slow()
  await picture(page, 'submitted')
  // Other states of the homework are left out, so the first report must be the start of the upload
  // at 0 and the last one the success, with 100 in between.
  const reports = liveClass.messages
    .filter(({ event }) => event === SocketEvent.HOMEWORK_CHANGE)
    .map(({ data }) => data as HomeworkInfo)
    .filter(({ status }) => status === 'uploading' || status === 'success')
  expect(reports[0]).toMatchObject({ status: 'uploading', progress: 0 })
  expect(reports).toContainEqual(expect.objectContaining({ status: 'uploading', progress: 100 }))
  expect(reports.at(-1)).toMatchObject({ status: 'success' })
  const homework = () =>
    messaging.records<{ type: string; project_url: string }>(teacher).find(({ type }) => type === 'HOMEWORK')
  await expect.poll(homework).toMatchObject({ name: '小猫学走路', sampleName: '小猫学走路' })
  // Opens the file that was really uploaded. The block was dragged in just before handing in, so
  // finding it shows that the current work was sent.
  const file = new Uint8Array(await (await fetch(homework()!.project_url)).arrayBuffer())
  expect(strFromU8(unzipSync(file)['project.json']!)).toContain('motion_movesteps')
  await click(page, '我知道了')

  // After the lesson's video it is published.
  tell({ type: 'CHECK_WORK', value: 3 })
  await sees(page, '作品通过啦')
  await click(page, '继续上课', 'button:enabled')
  // Each poll sets the speed again once the video is past 2.5, and the wait ends when the publish
  // button exists.
  await page.waitForFunction(
    () => {
      const element = document.querySelector<HTMLVideoElement>('.player video')
      if (element && element.currentTime > 2.5) element.playbackRate = 8
      return document.querySelector('[title="发布作品"]')
    },
    { polling: 200, timeout: 60_000 },
  )
  await picture(page, 'publish-card')
  await page.locator('[title="发布作品"]').click()
  await sees(page, '可以得到更多米优星哦！')
  await picture(page, 'publish-hint')
  await page.locator('.guide').click()
  await click(page, '录音')
  await click(page, '开始录音')
  await hasRecorded(page, 2)
  await click(page, '完成录音')
  await sees(page, '重录')
  await picture(page, 'publish-dialog')
  // Only the first of these requests fails, so publishing breaks off after the work itself has
  // gone out.
  const noStars = control.disturb('giveIntegrals', { status: 500, times: 1 })
  const before = control.requests.length
  await click(page, '发布')
  await sees(page, '发布失败，是否重试')
  noStars()
  await click(page, '确定')
  await sees(page, '发布成功！')
  await picture(page, 'published')
  const asked = control.requests.slice(before).map(({ path }) => path.split('/').at(-1)!)
  const times = (name: string) => asked.filter(path => path === name).length
  // The retry repeats just the step that failed: auth and programs are asked once each,
  // giveIntegrals twice, first refused and then answered.
  expect([times('auth'), times('programs'), times('giveIntegrals')]).toEqual([1, 1, 2])
  const note = works.works.find(({ student }) => student === id)!.program!.audio_url!
  // At least four digits means 1000 bytes or more, so the recording is not empty.
  expect((await fetch(note)).headers.get('content-length')).toMatch(/^\d{4,}$/)
  await page.waitForFunction(() => !document.body.innerText.includes('发布成功！'), { polling: 200 })

  // The teacher shows something while the child opens another work: that work waits for the end.
  const chosen = works.works.find(work => work.student === id)!
  // Renamed in the service's own record, so the name in the IDE tells whether this work has been
  // opened.
  Object.assign(chosen, { name: '小猫的新作品' })
  const path = new URL(chosen.scratch_url).pathname
  const reads = control.received(path).length
  control.disturb(path, { delay: 1500, times: 1 })
  for (const text of ['文件', '从作品中心载入']) await choose(own, text)
  await own.locator(`[role=dialog] [title="${chosen.name}"]`).click()
  await choose(own, '确认')
  // Waits until the work's file has been asked for, so that the share begins while the delayed
  // answer is still on its way.
  await expect.poll(() => control.received(path).length).toBe(reads + 1)
  expect(await share()).toEqual({ code: 0 })
  const openName = () => own.evaluate(() => tavoIde.getProjectName())
  expect(await openName()).not.toBe(chosen.name)
  void liveClass.shareIde(id, { status: SnapshotStatus.default }).catch(() => {})
  await expect.poll(openName).toBe(chosen.name)

  // The class ends during a share.
  await told(own)
  const last = await saved(own)
  await share()
  await sees(page, '老师分享中')
  tell({ type: 'CLASS_OVER' })
  await expect.poll(() => saved(own)).toEqual(last)
  // Failures the test brought about itself, such as the refused giveIntegrals and the missing
  // project, are let through; another error fails the test.
  expect(
    app.errors.splice(0).filter(error => !/giveIntegrals|front_server_path|missing/.test(error)),
  ).toEqual([])
})

// The token in the address stands for the login, and the empty lesson list leaves the child on the
// creation page. The switch to the recorded courses must disappear while a dialog is open or a
// save is running.
test('a child without a lesson takes a recorded one', async ({ service, open }) => {
  const { account, lessons } = service.control.areas
  const { id } = account.students.add({ ...student, nickname: '小雨滴' })
  lessons.set(id, [])
  const token = service.control.sessions.start(id)
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  await sees(page, '完善个人信息')
  const name = page.locator('input[placeholder="请填写学生的真实中文姓名"]')
  await name.fill('雨')
  await sees(page, '真实姓名的长度需在2到10个字符')
  await name.fill('小雨')
  await click(page, '确定')
  await sees(page, '保存成功')
  const own = await ideOf(page)
  const switchShows = () => page.evaluate(() => document.body.innerText.includes('趣味课堂'))
  await expect.poll(switchShows).toBe(true)
  await own.evaluate(() => tavoIde.customAlert('作品还没有保存'))
  await expect.poll(switchShows).toBe(false)
  await choose(own, '确定')
  // Nor while the IDE saves, which nothing may disturb.
  const saving = service.control.disturb('common_auth_sts', { delay: Infinity })
  await choose(own, '保存')
  await expect.poll(switchShows).toBe(false)
  saving()
  await expect.poll(switchShows).toBe(true)
  const away = service.control.disturb('interesting_course_get', { status: 500 })
  await click(page, '趣味课堂')
  await sees(page, '课程没有加载成功')
  away()
  await click(page, '再试一次')
  await sees(page, '小猫绕场一圈')
  await picture(page, 'fun-lessons')
  await click(page, '小猫绕场一圈')
  await sees(page, '确认替换当前项目吗？')
  await click(page, '确定')
  await page.waitForSelector('[role=dialog] video')
  // The lesson's project has replaced the child's blocks by the time its video dialog opens.
  expect(await blocks(own, 'motion_glidesecstoxy')).toBe(4)
  await picture(page, 'fun-lesson')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await page.locator('[title="继续看视频"]').click()
  await page.waitForSelector('[role=dialog] video')
})
