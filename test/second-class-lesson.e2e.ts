/*
 * Takes a student through lessons of the second classroom and compares what the page shows with
 * what reaches the teacher's side. The first test goes from the device test through the film's
 * questions to a rest; its later steps count on the stars and the place in the film left by the
 * earlier ones. The second breaks a request, the film and the socket, and checks that an answer
 * given meanwhile still arrives. The third reloads the page while a project is on its way.
 * Commands go out through the service, and messages and events are read back from it.
 */
import type { Page } from 'puppeteer-core'
import type { Course, LessonVideo } from '#common/school/lesson'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import type { IdePage } from '#ide/gui/page'
import { icon, task } from '#service/lessons/lesson-questions'
import { account as teacher } from '#service/teacher'
import { reload, waitFor } from '#test/harness/app'
import { drag } from '#test/harness/blocks'
import { ideOf, spriteNames } from '#test/harness/class-ide'
import { walkingCat } from '#test/harness/film-questions'
import { hurryFilms } from '#test/harness/hurry'
import { beginLesson, command, enterSecondClass } from '#test/harness/second-class'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * These two exist in the page, where the first test puts them before the app's page asks for a
 * device.
 */
declare const isHeld: boolean
declare const voices: MediaStreamTrack[]

/**
 * The stops are out of order on purpose of the checks: the test meets 71, 72, 73 and 74 at 5, 8,
 * 11 and 14 seconds. The stop at 00:09 names question 99, which is not in the list, and must not
 * hold the film. Question 75 has no stop and comes by the teacher's command. The right choices of
 * 72 are listed as 2 and 0, yet the answer is reported as A C.
 */
const course: Partial<Course> = {
  videos: [
    {
      id: 31,
      type: 'MAIN',
      name: '小猫学走路',
      cover_url: '/lessons/pictures/course-1.svg',
      pauses: [
        { pause_time: '00:14', question_id: 74 },
        { pause_time: '00:05', question_id: 71 },
        { pause_time: '00:08', question_id: 72 },
        { pause_time: '00:11', question_id: 73 },
        { pause_time: '00:09', question_id: 99 },
      ],
    },
  ],
  questions: [
    {
      id: 71,
      type: 'DANXUAN',
      content: { question: '谁会<b>飞</b>？' },
      answer: { options: [icon('bird'), icon('turtle')], choices: [{ which: 0 }] },
    },
    {
      id: 72,
      type: 'DUOXUAN',
      content: { question: '哪些小动物有翅膀？' },
      answer: {
        options: [icon('bird'), icon('rabbit-face'), icon('honeybee'), icon('turtle')],
        choices: [{ which: 2 }, { which: 0 }],
      },
    },
    {
      id: 73,
      type: 'TIANKONG',
      content: { question: '移动 3 次，一共走了___步，小猫停在___' },
      answer: { choices: [{ text: 30 }, { text: '右边' }] },
    },
    {
      id: 74,
      type: 'FREESTYLE',
      tip: task('点击绿旗，', '让小猫走到舞台的右边'),
    },
    {
      id: 75,
      type: 'FREESTYLE',
      tip: task('让小猫在草地上散步'),
      content: { sample_id: 5 },
    },
  ],
  samples: [walkingCat],
}

const film = '[aria-label="小猫学走路"] video'
const place = (page: Page) => page.$eval(film, video => (video as HTMLVideoElement).currentTime)

test('the second classroom tests the devices, and asks on the lesson’s video', { timeout: 300_000 }, async ({
  service,
  startApp,
}) => {
  const { account, lessons, messaging, secondClass } = service.control.areas
  const read = () => messaging.arrived(teacher).map(({ elements: [element] }) => element)
  const texts = () => read().flatMap(element => (element?.type === 'text' ? [element.text] : []))
  const replies = () => read().flatMap(element => (element?.type === 'custom' ? [element.description] : []))
  // Each report carries the sum so far, so the last one counts. Before the first there is none,
  // and the result is undefined.
  const stars = () => secondClass.received<{ count: number }>(events.STU_RECEIVED_REWARDS).at(-1)?.count
  const option = (letter: string) => page.locator(`::-p-xpath(//*[@role="option"][b="${letter}"])`).click()
  const plays = (past: number) =>
    page.waitForFunction(
      (selector, from) => {
        const video = document.querySelector<HTMLVideoElement>(selector)
        // It may have come to its next stop.
        return video && video.currentTime > from
      },
      { polling: 100 },
      film,
      past,
    )

  const app = await startApp({ screen: [1280, 800] })
  // Another program has the microphone, and the camera opens when it is looked at.
  const { page, student } = await enterSecondClass(service, app, { courseFields: course }, page =>
    page.evaluate(() => {
      const { getUserMedia } = MediaDevices.prototype
      // The promise's own resolver becomes a global, so the test can let the camera open at a
      // moment of its choosing.
      const opens = new Promise(open => Object.assign(globalThis, { openCamera: open }))
      Object.assign(globalThis, { isHeld: true, voices: [] })
      MediaDevices.prototype.getUserMedia = async function (wanted) {
        // A request with video waits for that moment. One for sound alone fails as long as
        // `isHeld` is true, with the error a browser gives for a device in use.
        if (wanted?.video) await opens
        else if (isHeld) throw new DOMException('in use', 'NotReadableError')
        // The native method needs its `MediaDevices` object as `this`; a plain call would throw.
        const stream = await getUserMedia.call(this, wanted)
        voices.push(...stream.getAudioTracks())
        return stream
      }
    }),
  )
  await hurryFilms(page)
  await page.evaluate(() => sessionStorage.setItem('testsDevices', '1'))
  const [lesson] = lessons.tables.lessons.filter(({ student: id }) => id === account.first.id)
  // The events and the reward messages checked below name the class by this number, ten times the
  // lesson's series.
  const class_id = lesson!.series * 10

  // The device test opens by itself.
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  await sees(page, '为了保障上课流畅度')
  await picture(page, 'device-test-microphone')
  const hasVoice = () => page.evaluate(() => voices.some(({ readyState }) => readyState === 'live'))
  expect(await hasVoice()).toBe(false)
  // Nothing is pressed after this, so a live track shows that the page has asked for the
  // microphone again by itself.
  await page.evaluate('isHeld = false')
  await expect.poll(hasVoice).toBe(true)
  // Pulled out, too, it is replaced.
  await page.evaluate(() => {
    // `splice(0)` empties the list while handing out the old tracks, so a live one found
    // afterwards must be new.
    for (const track of voices.splice(0)) {
      track.stop()
      // Stopping a track from a script fires no `ended`, so the event is sent by hand as if the
      // device had gone.
      track.dispatchEvent(new Event('ended'))
    }
  })
  await expect.poll(hasVoice).toBe(true)
  await click(page, '开始检测')
  await sees(page, '麦克风正常')
  await click(page, '下一步')
  await sees(page, '是否清晰看到摄像头画面？')
  await page.evaluate('openCamera()')
  // The width stays 0 until the video knows its picture, so this waits for a real image before the
  // screenshot.
  await page.waitForFunction(() => document.querySelector<HTMLVideoElement>('#test video')?.videoWidth)
  await picture(page, 'device-test-camera')
  await click(page, '否')
  await sees(page, '摄像头异常！')
  await picture(page, 'device-test-failed')
  await click(page, '下一步')
  await sees(page, '是否清晰听到声音？')
  await picture(page, 'device-test-speaker')
  await click(page, '是')
  await click(page, '下一步')
  await sees(page, '正在检测中...')
  await picture(page, 'device-test-network')
  await sees(page, '摄像头不可用，无法正常上课')
  await picture(page, 'device-test-result')
  // Kept for later: the reports are compared with these rows when the device test is no longer on
  // the screen.
  const shown = await page.$$eval('[aria-label="设备检测"] li', rows =>
    rows.map(row => (row as HTMLElement).innerText),
  )
  // What the teacher pauses before there is a player stands at its beginning.
  command(service, student, '课程视频', '31')
  command(service, student, '暂停视频')
  await click(page, '提交')
  await page.waitForSelector('[aria-label="小猫学走路"] .over[title="播放"]')
  // Gives a film that wrongly started a second to move away from 0.
  await new Promise(done => setTimeout(done, 1000))
  expect(await place(page)).toBe(0)

  // One choice: a wrong answer, then the right one.
  command(service, student, '播放视频')
  await plays(1)
  await picture(page, 'class-video')
  await sees(page, '准备好了吗？开始答题啦')
  await picture(page, 'class-question-opening')
  await sees(page, '谁会飞？')
  // Option B has index 1 while the right choice is 0, so this is the wrong answer; A follows.
  await option('B')
  await picture(page, 'class-question-choice')
  await click(page, '确定')
  await expect.poll(texts).toEqual(['类型：单选题，问题编号71：回答错误，学生答案：B '])
  await option('A')
  await click(page, '确定')
  await expect.poll(() => texts().at(-1)).toBe('类型：单选题，问题编号71：回答正确，学生答案：A ')
  await picture(page, 'class-star')
  // A right answer after a wrong one earns 1 star. Questions 72 and 73, right at the first try,
  // bring 2 each, hence 3 and then 5 below.
  await expect.poll(stars).toBe(1)
  const reward = (kind: number) => `米优星||${kind}||${student}||${class_id}||${lesson!.course}`
  expect(replies()).toContain(reward(2))

  // Meanwhile the teacher's side has got what the screen showed, again and again.
  const reports = () =>
    secondClass
      .received<{ data?: string }>(events.STU_TEST_SCHEDULE)
      .flatMap(({ data }) => (data ? [JSON.parse(data)] : []))
  await expect.poll(() => reports().length).toBeGreaterThan(1)
  const [{ result, cpu, mem }] = reports()
  // The order of the reported results has to match the rows on the screen, as they are compared by
  // index.
  for (const [index, { title, others }] of result.entries())
    for (const text of [title, ...others]) expect(shown[index]).toContain(text)
  expect(result.map(({ status }: { status: number }) => status)).toEqual([2, 3, 3, 3, 3])
  expect(cpu.used).toBeLessThanOrEqual(cpu.total)
  expect(mem.used).toBeLessThan(mem.total)

  // Several, right at once.
  await plays(5.5)
  await sees(page, '哪些小动物有翅膀？')
  await option('C')
  await option('A')
  await click(page, '确定')
  await sees(page, '奖励加倍')
  await expect.poll(stars).toBe(3)
  expect(texts().at(-1)).toBe('类型：多选题，问题编号72：回答正确，学生答案：A C (第一次就答对)')

  // The gaps outlive a reload, and so do the stars.
  await sees(page, '填空题')
  await picture(page, 'class-question-gaps')
  // Without the flag the device test does not come up again after the reload.
  await page.evaluate(() => sessionStorage.removeItem('testsDevices'))
  await reload(page)
  // It goes on where it was, whatever the teacher sends meanwhile.
  command(service, student, '课程视频', '31')
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  await sees(page, '填空题')
  // The question stands at 00:11, so the film has to be just before or at that second, and not at
  // its beginning.
  expect(await place(page)).toBeLessThanOrEqual(11)
  expect(await place(page)).toBeGreaterThan(10)
  await expect.poll(() => page.$eval('#scratch aside', panel => panel.textContent)).toContain('我 3')
  // Counted beforehand, because earlier stops have sent pauses too. The teacher's play command
  // during an open question is answered by exactly one more, and the film stays at its stop.
  const pauses = secondClass.received(events.STU_PAUSE_VIDEO).length
  command(service, student, '播放视频')
  await expect.poll(() => secondClass.received(events.STU_PAUSE_VIDEO).length).toBe(pauses + 1)
  expect(await place(page)).toBeLessThanOrEqual(11)
  await page.locator('[aria-label="第1空"]').fill('30')
  await page.locator('[aria-label="第2空"]').fill('右边')
  await click(page, '确定')
  await expect.poll(stars).toBe(5)

  // The task: its video can be seen once more, and it ends by handing in.
  await sees(page, '操作题')
  await picture(page, 'class-task')
  await page.locator('[aria-label="操作scratch题"] [title="关闭"]').click()
  // Putting the task aside shrinks it to nothing but leaves it in the page, so its width is
  // measured instead of its absence.
  await page.waitForFunction(
    () => document.querySelector('[aria-label="操作scratch题"]')!.getBoundingClientRect().width < 1,
  )
  await picture(page, 'class-task-tools')
  // A work that still runs would sound along with the film.
  const ide = (await (await page.$('#ideIframe'))!.contentFrame())!
  await ide.locator('[aria-label="运行"]').click()
  await ide.waitForSelector('[aria-label="停止"]')
  await click(page, '回看')
  await plays(11)
  // The button to run is back without a press, so the replay has stopped the program.
  await ide.waitForSelector('[aria-label="运行"]')
  await picture(page, 'class-task-replay')
  await page.waitForFunction(
    () => document.querySelector('[aria-label="操作scratch题"]')!.getBoundingClientRect().width > 200,
  )
  // The task has unfolded again because the film has come back to its stop at 00:14.
  expect(await place(page)).toBeGreaterThan(13)
  await click(page, '交作品')
  await page.waitForSelector('[aria-label="提交作品"] img')
  await picture(page, 'class-upload')
  await click(page, '确定')
  // Handing in sends two messages in this order: the answer to question 74, then the reward.
  await expect.poll(() => replies().slice(-2)).toEqual([`自由题||74||${student}`, reward(3)])

  // The end, a question beside the video, and a rest.
  await expect
    .poll(() => secondClass.received(events.STU_FINISHED_COURSE))
    .toEqual([{ class_id, name: '小猫学走路' }])
  command(service, student, '主问题', '75')
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
  await sees(page, '操作题')
  await picture(page, 'class-main-question')
  // The one event belongs to question 75, sent by the teacher; the questions at the film's stops
  // have not been reported this way.
  expect(secondClass.received(events.STU_RECEIVED_QUESTION)).toHaveLength(1)
  // The rest is left to run out, unlike one ended by command, and the sound below marks its end.
  secondClass.rest(student, 3)
  await sees(page, '休息一下')
  await picture(page, 'class-rest')
  await page.waitForFunction(() => !document.body.innerText.includes('休息一下'))
  await page.waitForFunction(() =>
    document.querySelector<HTMLAudioElement>('#playAudio')?.src.includes('recess-end'),
  )
  expect(app.errors).toEqual([])
})

// Walks through one failure after another: entering the class, loading the film, the film breaking
// midway and the socket going away. The single question has one pair to match, and its 2 stars
// must reach the service in the end.
test('an outage costs neither the video nor an answer', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, messaging, secondClass } = control.areas
  const student = account.first.id
  const question = {
    id: 71,
    type: 'LIANXIAN',
    content: { question: '小动物饿了，它爱吃什么？' },
    answer: { matching: [{ main: icon('rabbit-face'), sub: icon('carrot') }] },
  }
  const video: LessonVideo = {
    id: 31,
    type: 'MAIN',
    name: '小猫学走路',
    pauses: [{ pause_time: '00:09', question_id: 71 }],
  }
  const [lesson] = lessons.set(student, [
    { startsIn: -60_000, courseFields: { questions: [question], videos: [video] }, tim_rtc_sdk: true },
  ])
  // Who was there counts as present all the same.
  control.disturb('enter_class', { status: 500, times: 1 })
  const token = control.sessions.start(student)
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  await hurryFilms(page)
  await click(page, '确定')
  await expect.poll(() => secondClass.received(events.SYNC_ALL_STATUS).length).toBe(1)

  const film = '[aria-label="小猫学走路"] video'
  const plays = (past: number) =>
    page
      .waitForFunction(
        (selector, from) => {
          const video = document.querySelector<HTMLVideoElement>(selector)
          // The value of the chain is the second itself. It is above `from`, which is not negative
          // here, so it cannot be 0 and end the wait as false.
          return video && !video.paused && video.currentTime > from && video.currentTime
        },
        { polling: 100 },
        film,
        past,
      )
      .then(second => second.jsonValue() as Promise<number>)
  // The first request to enter failed, so a time of attendance shows that the page has tried
  // again.
  await expect.poll(() => lesson!.attended).toBeGreaterThan(0)
  // The call returned here lifts the fault; until then a press on retry would fail as well.
  const broken = control.disturb('/media/lesson.mp4', { status: 500 })
  command(service, `u-${student}`, '课程视频', '31')
  await sees(page, '播放失败,点击重试')
  await picture(page, 'class-video-failed')
  broken()
  await click(page, '播放失败,点击重试')
  const second = await plays(1)
  await page.$eval(film, video => video.dispatchEvent(new Event('error')))
  await click(page, '播放失败,点击重试')
  // `second` is more than 1, and `plays(0)` returns as soon as the film moves. If that was at 1.2
  // the film must be past 0.7, while one begun anew would be caught close to 0.
  expect(await plays(0)).toBeGreaterThan(second - 0.5)

  await sees(page, '它爱吃什么？')
  // New connections are cut before the present one is dropped; the other way round the page could
  // reconnect in between.
  const away = control.disturb(/socket/, { cut: true })
  control.drop()
  // A line is pulled from picture to picture.
  const ends = await page.$$('[aria-label="连线题"] [role="button"]')
  // One pair gives two ends, the main picture and its counterpart, in the order they stand in the
  // page.
  const [from, to] = await Promise.all(ends.map(end => end.clickablePoint()))
  await drag(page, from!, to!)
  await click(page, '确定')
  await page.waitForFunction(() => /我 ?2/.test(document.querySelector('#scratch aside')!.textContent!))
  // The page has counted 2 stars on its own while the service knows of none, so the count on the
  // screen does not wait for the line.
  expect(secondClass.received(events.STU_RECEIVED_REWARDS)).toEqual([])
  away()
  await expect
    .poll(() => secondClass.received(events.STU_RECEIVED_REWARDS).at(-1))
    .toMatchObject({ count: 2 })
  // One text and one custom message, so the answer and its reward have arrived once and were not
  // repeated after the outage.
  await expect
    .poll(() => messaging.arrived(teacher).map(({ elements: [element] }) => element?.type))
    .toEqual(['text', 'custom'])
  await expect.poll(() => secondClass.received(events.STU_FINISHED_COURSE).length).toBe(1)
})

test('a project of the teacher that had not opened when the page is loaded anew opens afterwards', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  const { id } = account.first
  const questions = [{ id: 75, type: 'FREESTYLE', tip: task('让小猫散步'), content: { sample_id: 5 } }]
  // Both samples load the same file, so the number and the guide tell them apart, not the
  // project's address.
  const samples = [walkingCat, { ...walkingCat, id: 6, operation_guide: '让小猫走起来' }]
  lessons.set(id, [{ startsIn: -60_000, courseFields: { questions, samples }, tim_rtc_sdk: true }])
  const address = `static/web/index.html?token=${control.sessions.start(id)}#/scratch`
  const page = await open(address, { errorsExpected: true })
  // Read from the IDE's own frame, where the open project remembers which sample or task it came
  // from.
  const openSample = async () =>
    (await ideOf(page)).evaluate(() => (globalThis as unknown as IdePage).tavoIde!.openProject.sample)
  await beginLesson(page)
  for (const [sent, sample] of [
    ['课程配套||6', { operation_guide: '让小猫走起来' }],
    ['主问题||75', { task: 75 }],
  ] as const) {
    // The second round finds requests of the first, so the wait below compares with this count and
    // not with zero.
    const asked = control.received(walkingCat.project_url).length
    // An endless delay holds the project back until `arrives` is called.
    const arrives = control.disturb(walkingCat.project_url, { delay: Infinity })
    command(service, `u-${id}`, sent)
    await waitFor('the project', () => control.received(walkingCat.project_url).length > asked)
    // Reloaded while the request is out, so the page that received the command is gone before the
    // project can open. The new page has to find out by itself what the teacher had sent.
    await reload(page)
    arrives()
    await beginLesson(page)
    // Reading fails while the frame or its project is not ready. Turned into null, that counts as
    // a wrong value and the poll goes on.
    await expect.poll(() => openSample().catch(() => null)).toEqual(sample)
  }
})
