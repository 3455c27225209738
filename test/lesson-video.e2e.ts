/*
 * Leads a child through class films that stop for questions, a practice and a task, while the test
 * plays the teacher. Commands go out through the service's messaging; what the page reports back
 * is read from the message records, the live class and the stars. A stop pairs a second of the
 * film with a question's id, and the course supplies the questions and the sample project. Reloads
 * in between show what outlives them, and control.disturb makes requests fail or wait.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { type HomeworkInfo, SocketEvent, type VideoInfo } from '#common/school/class-socket'
import type { Course } from '#common/school/lesson'
import { walkLesson } from '#service/lessons/block-lessons/walk'
import { icon, withQuestions } from '#service/lessons/lesson-questions'
import { account as teacher } from '#service/teacher'
import { downloadInto, reload } from '#test/harness/app'
import { run } from '#test/harness/blocks'
import { ideOf, spriteNames } from '#test/harness/class-ide'
import { takePart } from '#test/harness/class-people'
import { walkingCat, walkTask, whoFlies } from '#test/harness/film-questions'
import { hurryFilms } from '#test/harness/hurry'
import { advanceClock } from '#test/harness/set-clock'
import { click, enterLesson, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { choose } from '#test/harness/two-ides'

/**
 * A later test takes questions from here by position, index 0 for the one about flying and index 3
 * for the task, so the order matters. In the question with gaps, each run of underscores is a gap,
 * and the choices answer them in turn: 30, then 右.
 */
const course: Partial<Course> = {
  questions: [
    whoFlies(71),
    {
      id: 72,
      location: 'VIDEO',
      type: 'TIANKONG',
      content: { question: '<b>3 次___步</b>，停在___边' },
      answer: { choices: [{ text: 30 }, { text: '右' }] },
    },
    { id: 73, location: 'VIDEO', type: 'DONGSHOU' },
    walkTask,
  ],
  samples: [walkingCat],
}
/**
 * The stops are unsorted and written as numbers, as '6' and as '00:03'. The test meets them in the
 * film's order: question 71 at 3 seconds, 72 at 6, 73 at 9 and 74 at 12.
 */
const video = {
  type: 'VIDEO',
  id: 31,
  name: '小猫学走路',
  pauses: [
    { pause_time: 12, question_id: 74 },
    { pause_time: '00:03', question_id: 71 },
    { pause_time: '6', question_id: 72 },
    { pause_time: 9, question_id: 73 },
  ],
}

const film = '.player video'

/** Place of the video that is on top. */
const place = (page: Page) => page.$$eval(film, videos => (videos.at(-1) as HTMLVideoElement).currentTime)

/** The second press comes while the video is still on its way. */
async function looksBack(page: Page): Promise<void> {
  for (let presses = 0; presses < 2; presses++) await page.locator('[title="回看课程视频"]').click()
  await page.waitForFunction(
    () => {
      const video = document.querySelector<HTMLVideoElement>('[role=dialog] video')
      return video && !video.paused && video.currentTime > 0
    },
    { polling: 100 },
  )
  await picture(page, 'lately-video')
}

/** Waits until the video has run by itself past this second. It may have come to its next stop. */
async function plays(page: Page, past: number): Promise<void> {
  await page.waitForFunction(
    from => {
      // This reads the first video in the player, while place reads the last. The two differ when
      // a second film lies on top.
      const element = document.querySelector<HTMLVideoElement>('.player video')
      return element && element.currentTime > from
    },
    { polling: 100 },
    past,
  )
}

test('the lesson’s video stops where the child has something to do', async ({ service, startApp }) => {
  const { control } = service
  const { account, lessons, liveClass, messaging, stars } = control.areas
  const student = account.first.id
  const tell = (record: object) =>
    messaging.command(teacher, `u-${student}`, { ...record, sequenceNumber: control.now() })
  // Records without a title are dropped, so the last of the titles is the latest report in words
  // and not a bare response.
  const read = () =>
    messaging.records<{ type: string; title: string; id?: number }>(teacher).filter(({ title }) => title)
  const titles = () => read().map(({ title }) => title)
  // Later reports overwrite the fields of earlier ones, and fields they leave out stay. After {
  // questionId: 73 } and then { inReviewVideo: true } both can be read, so a check does not depend
  // on which report came last.
  const told = () =>
    Object.assign(
      {},
      ...liveClass.messages.filter(({ event }) => event === SocketEvent.VIDEO).map(({ data }) => data),
    ) as VideoInfo

  lessons.set(student, [{ startsIn: -60_000, title: '小猫学走路', courseFields: course }])
  const app = await startApp({ screen: [1280, 800] })
  const main = await app.page('main')
  await signIn(main, service)
  await enterLesson(main)
  const page = await app.page('class')
  await hurryFilms(page)
  await takePart(page, service)

  // A wrong answer, then the right one. What stands there only as long as a voice speaks is looked for in time.
  const announced = sees(page, '准备好了吗？')
  tell(video)
  await plays(page, 1)
  await picture(page, 'lesson-video')
  await announced
  await picture(page, 'lesson-video-prompt')
  await sees(page, '谁会飞？')
  // Both pictures have to be there before the question is photographed.
  await page.waitForFunction(() => document.querySelectorAll('.option img').length === 2)
  await page.locator('.option').click()
  await picture(page, 'question-single-choice')
  await click(page, '提交')
  await expect.poll(titles).toEqual(['第1题,选择了A，回答错误'])
  expect(liveClass.last<HomeworkInfo>(SocketEvent.HOMEWORK_CHANGE)).toMatchObject({
    errorCount: 1,
    questionType: 'DANXUAN',
  })
  // The option chosen before is marked as tried, so of the two this finds the other one.
  await page.locator('.option:not(.tried)').click()
  await click(page, '提交')
  await expect.poll(() => titles().at(-1)).toBe('第1题,回答正确')
  await sees(page, '太棒了！')
  await page.waitForFunction(() => document.querySelector('.counter .number')?.textContent === '2')
  await picture(page, 'question-reward')
  expect(stars[student]).toEqual({ left: 2, all: 2 })
  // Past 3.5 the film has left its stop at 3 seconds and runs again.
  await plays(page, 3.5)

  // The next question outlives a reload, the answered one does not come again.
  await sees(page, '填一填')
  await picture(page, 'question-gaps')
  await reload(page)
  await takePart(page, service)
  await sees(page, '填一填')
  // The film has to come back close to its stop at 6 seconds. Below 4.9 it would have started too
  // far back, and from 6.9 on it would have run past the question.
  expect(await place(page)).toBeGreaterThan(4.9)
  expect(await place(page)).toBeLessThan(6.9)
  // The blanks around the number must not count: the answer is the number 30, and the report below
  // gives '30,右' without them.
  await page.locator('[aria-label="第1空"]').fill(' 30 ')
  await page.locator('[aria-label="第2空"]').fill('右')
  await click(page, '提交')
  await expect.poll(() => titles().at(-1)).toBe('第2题回答了30,右,回答正确')
  await sees(page, '一次通过，奖励双倍')

  // Nothing but the teacher leads past the practice.
  const stopped = () =>
    page.waitForFunction(
      () => {
        // The practice stop lies at 9 seconds. The film has to stand still within the second after
        // it, so one that was led onwards fails here by running into the time limit.
        const element = document.querySelector<HTMLVideoElement>('.player video')
        return element?.paused && element.currentTime >= 9 && element.currentTime < 10
      },
      { polling: 100 },
    )
  await sees(page, '动手练一练')
  await picture(page, 'practice-guide')
  await click(page, '下一步')
  await sees(page, '老师就在这里')
  await picture(page, 'practice-guide-chat')
  await click(page, '知道了')
  await stopped()
  await expect.poll(() => told().questionId).toBe(73)
  await picture(page, 'practice')
  // The film can be folded to its title, or it would lie over the sprites; it makes way for the IDE's dialogs.
  await page.locator('[title="收起视频"]').click()
  const ide = await ideOf(page)
  await ide.evaluate(() => localStorage.setItem('library_guide', 'true'))
  // While the IDE's dialog is open, even the folded film's button has to be gone; it comes back
  // when the dialog is left.
  await choose(ide, '添加')
  await page.waitForSelector('[title="展开视频"]', { hidden: true })
  await choose(ide, '返回')
  await page.locator('[title="展开视频"]').click()
  await page.waitForSelector('[title="收起视频"]', { visible: true })
  // Measured only now, because folding and unfolding change where the bar lies.
  const bar = (await (await page.$('.player .bar'))!.boundingBox())!
  // The child tries to get past the stop, first with a click at nine tenths of the bar, then with
  // the arrow key and twice with Space. Each time the film has to be found at its stop again.
  await page.mouse.click(bar.x + bar.width * 0.9, bar.y + 2)
  await stopped()
  await page.focus(film)
  for (const key of ['ArrowRight', 'Space', 'Space'] as const) await page.keyboard.press(key)
  await stopped()
  // Pause and play from the teacher do not end the practice either; CONTINUE_CLASS further down
  // does.
  for (const status of [false, true]) tell({ type: 'VIDEO_PLAY', status })
  await sees(page, '老师')
  await stopped()
  // The practice outlives a reload as well: the film stands at the same stop, and the class is
  // told of question 73 again.
  await reload(page)
  await takePart(page, service)
  await sees(page, '动手练一练')
  await stopped()
  await expect.poll(() => told().questionId).toBe(73)
  tell({ type: 'CONTINUE_CLASS', status: true })
  await plays(page, 10)

  // The task: its project is open in the IDE, and stays the child's own after a reload.
  await sees(page, '开始操作了！')
  await sees(page, '课堂任务')
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
  await page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('[aria-label="课堂任务"] img')?.width,
  )
  // The film's element stays in the page during the task but takes up no room, which is why its
  // width is measured instead of its absence being awaited.
  expect(await page.$eval(film, element => (element as HTMLElement).offsetWidth)).toBe(0)
  await picture(page, 'task')
  await page.locator('[aria-label="课堂任务"] [title="关闭"]').click()
  await sees(page, '把视频再看一遍')
  await picture(page, 'lately-video-guide')
  await page.mouse.click(300, 500)
  // The video can be looked at again, from the last stop to this one.
  service.control.disturb('/student/video_url', { delay: 1000 })
  await looksBack(page)
  await expect.poll(() => told().inReviewVideo).toBe(true)
  expect(liveClass.last<HomeworkInfo>(SocketEvent.HOMEWORK_CHANGE)).toMatchObject({ reviewVideoCount: 1 })
  expect(messaging.records(teacher)).toContainEqual(
    expect.objectContaining({ type: 'LOOK_BACK_VIDEO', id: 74 }),
  )
  // Looking back starts at the stop before this one, at 9 seconds, and not at the film's
  // beginning.
  expect(await place(page)).toBeGreaterThan(8.9)
  const end = (await (await page.$('[role=dialog] .bar'))!.boundingBox())!
  // A click near the end of the bar must not show what the class has yet to see: the video halts
  // around the present stop at 12 seconds, below 13.
  await page.mouse.click(end.x + end.width * 0.95, end.y + 2)
  await page.waitForFunction(() => document.querySelector<HTMLVideoElement>('[role=dialog] video')!.paused)
  expect(await place(page)).toBeLessThan(13)
  // The dialog is picked by the video in it, since other dialogs have a button with the same
  // title.
  await page.locator('[role=dialog]:has(video) [title="关闭"]').click()
  await expect.poll(() => told().inReviewVideo).toBe(false)
  tell({ type: 'CHECK_WORK', value: 3 })
  await sees(page, '作品通过啦')
  await click(page, '继续上课', 'button:enabled')
  // The stop at 12 seconds is now behind, and the film runs to its end.
  await plays(page, 12.5)

  await expect.poll(titles).toContain('视频[小猫学走路]观看结束')
  await expect.poll(() => told().end).toBe(true)
  // Looking back has to work after the film has ended, too.
  await looksBack(page)
  expect(app.errors).toEqual([])
})

test('each kind of question of the first lesson can be answered', async ({ service, open }) => {
  const { account, lessons, liveClass, messaging } = service.control.areas
  const student = account.first.id
  const { questions, videos, samples } = withQuestions(
    { id: 8, title: '小猫学走路', videos: [{ id: 8, type: 'MAIN' }] },
    walkLesson,
  )
  const kinds = ['DUOXUAN', 'LIANXIAN', 'SIKAO', 'ZHUGUANDANXUAN', 'ZHUGUAN', 'FREESTYLE']
  // The first question of a kind is taken; a lesson without that kind would make the test fail
  // right here.
  const idOf = (kind: string) => questions!.find(({ type }) => type === kind)!.id
  // The stops follow the order of the kinds, one second apart: DUOXUAN at 1, LIANXIAN at 2, and so
  // on to FREESTYLE at 6. The steps below rely on this order.
  const pauses = kinds.map((kind, index) => ({ pause_time: index + 1, question_id: idOf(kind) }))
  const titles = () => messaging.records<{ title: string }>(teacher).map(({ title }) => title)
  lessons.set(student, [{ startsIn: -60_000, courseFields: { questions, samples } }])
  const token = service.control.sessions.start(student)
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  await hurryFilms(page)
  await click(page, '确认')
  await expect.poll(() => liveClass.joins.length).toBe(1)
  // The new pauses come after the spread and so replace any that the lesson's own video brings
  // along.
  messaging.command(teacher, `u-${student}`, { ...videos![0], type: 'VIDEO', pauses })

  // A picture and the stars fail at first.
  const lost = service.control.disturb('turtle', { status: 500 })
  // Kept apart from the picture's failure, so that the picture can be mended while the stars still
  // fail.
  const noStars = service.control.disturb('giveIntegrals', { status: 500 })
  await sees(page, '哪些小动物会飞？')
  await sees(page, '点击刷新')
  lost()
  await click(page, '点击刷新')
  await page.waitForFunction(() =>
    [...document.querySelectorAll<HTMLImageElement>('.option img')].every(image => image.width),
  )
  const option = (letter: string) => page.locator(`::-p-xpath(//*[@role="option"][b="${letter}"])`).click()
  await option('A')
  await option('C')
  await picture(page, 'question-multiple-choice')
  await click(page, '提交')
  // The answer is reported as right although the stars could not be fetched; the one must not hang
  // on the other.
  await expect.poll(() => titles().at(-1)).toBe('第1题,回答正确')
  await sees(page, '获取积分失败')
  noStars()
  await click(page, '确认')

  await sees(page, '连一连')
  // Gives the pictures of one column, from top to bottom, by the last word of their decoded
  // address. An address that ends in ' dog-1.svg' gives 'dog-1.svg', of which the part before the
  // hyphen is later looked up as 'dog'.
  const animals = (side: number) =>
    page.$$eval(`.columns ul:nth-of-type(${side}) img`, images =>
      images.map(image =>
        decodeURIComponent((image as HTMLImageElement).src)
          .split(' ')
          .at(-1),
      ),
    )
  const food: Record<string, string> = { rabbit: 'carrot', monkey: 'banana', dog: 'bone' }
  // Three pictures in each column have to be there before the names are read, or the places worked
  // out from them would be wrong.
  await page.waitForFunction(() => document.querySelectorAll('.columns img').length === 6)
  const [left, right] = [await animals(1), await animals(2)]
  // Places count from 0 as in the arrays, while nth-child counts from 1: touch(2, 0) presses the
  // first item on the right.
  const touch = (side: number, place: number) =>
    page.locator(`.columns ul:nth-of-type(${side}) li:nth-child(${place + 1})`).click()
  // Nobody's food stands beside it. What is touched once too often begins no line after the answer.
  for (const place of left.keys()) {
    await touch(1, place)
    // Drawn straight across, 0 to 0, 1 to 1 and 2 to 2, the lines give an answer that has to be
    // wrong.
    await touch(2, place)
  }
  await touch(2, 0)
  await click(page, '提交')
  await expect.poll(() => titles().at(-1)).toBe('第2题，回答错误')
  for (const [place, animal] of left.entries()) {
    await touch(1, place)
    const wanted = food[animal!.split('-')[0]!]!
    // For the monkey this looks for the name that starts with 'banana'. Without a match the index
    // is -1, the selector asks for child 0, which does not exist, and the locator waits until its
    // time is up.
    await touch(
      2,
      right.findIndex(name => name!.startsWith(wanted)),
    )
  }
  await picture(page, 'question-matching')
  await click(page, '提交')
  await expect.poll(() => titles().at(-1)).toBe('第2题,回答正确')

  await sees(page, '想一想')
  // Any reading from 00:04 to 00:07 will do, so that a slow poll does not miss the moment for the
  // picture.
  await page.waitForFunction(() =>
    /00:0[4-7]/.test(document.querySelector('[aria-label="想一想"] time')!.textContent!),
  )
  await picture(page, 'question-thinking')
  await page.evaluate(advanceClock, 6000)

  // Every opinion has its video, and the lesson goes on after that.
  await sees(page, '说说你的想法')
  await option('B')
  await picture(page, 'question-opinion')
  await click(page, '提交')
  await sees(page, '讲解视频')
  // Pressed twice, the film fills the screen: no frame cuts it off, and nothing lies over it.
  await page.mouse.click(640, 300, { count: 2 })
  await page.waitForFunction(
    () => {
      // elementFromPoint gives the topmost element at a point. If a frame cut the film off or
      // something lay over it, one of the four points near the edges would belong to an element
      // outside the film.
      const film = document.querySelector('.player.full')
      const [right, bottom] = [innerWidth - 20, innerHeight - 20]
      const places = [
        [20, 20],
        [right, 20],
        [right, bottom / 2],
        [20, bottom],
      ] as const
      return film && places.every(([x, y]) => film.contains(document.elementFromPoint(x, y)))
    },
    { polling: 100 },
  )
  await page.waitForFunction(
    () => {
      const video = [...document.querySelectorAll<HTMLVideoElement>('.player video')].at(-1)!
      // Once the explanation has run for half a second by itself, it goes on at eight times the
      // speed. The higher rate stays after this wait and shortens the rest.
      if (video.currentTime > 0.5) video.playbackRate = 8
      return video.currentTime > 1
    },
    { polling: 100 },
  )
  await picture(page, 'explanation')

  // With a question that has no answer to choose, the teacher leads on.
  await expect.poll(() => liveClass.last<VideoInfo>(SocketEvent.VIDEO)?.questionId).toBe(idOf('ZHUGUAN'))
  // Sent only after the class was told that the film stands at this question. Earlier, the command
  // could arrive before there was a stop to lead on from.
  messaging.command(teacher, `u-${student}`, { type: 'CONTINUE_CLASS', status: true })

  // So does the task's project.
  const noProject = service.control.disturb('walk.sb3', { status: 500 })
  await sees(page, '载入失败')
  await picture(page, 'task-failed')
  await expect
    .poll(() => service.control.areas.errorReports.at(-1))
    .toMatchObject({
      message: 'loadProjectError',
      cause: { message: expect.stringContaining('500') },
      extra: { user: { id: student } },
    })
  // The project can be fetched again before the button is pressed, so the second attempt has to
  // bring the sprites.
  noProject()
  await click(page, '重新载入')
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
})

test('in class nothing is lost, trapped or counted twice', async ({ service, open }) => {
  const { control } = service
  const { account, assets, lessons, messaging, stars } = control.areas
  const student = account.first.id
  // Its one option names a film that cannot be played, which the step with '播放失败' below needs.
  const opinion = {
    id: 75,
    location: 'VIDEO',
    type: 'ZHUGUANDANXUAN',
    content: { question: '你想去哪里玩？' },
    answer: { options: [{ ...icon('rocket'), video_url: '/media/lost.mp4' }] },
  }
  const questions = [course.questions![0]!, opinion, { ...course.questions![3]!, id: 76, location: 'MAIN' }]
  lessons.set(student, [{ startsIn: -60_000, courseFields: { questions, samples: course.samples! } }])
  let sequenceNumber = 0
  // The count is kept in the test and not in the page, so the numbers go on rising when the page
  // is loaded anew.
  const tell = (record: object) =>
    messaging.command(teacher, `u-${student}`, { ...record, sequenceNumber: ++sequenceNumber })
  const token = control.sessions.start(student)
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  await hurryFilms(page)
  // Waiting for the navigation starts together with the call that causes it, or a quick reload
  // could be missed.
  const refresh = () => Promise.all([page.waitForNavigation(), page.evaluate(() => void window._reload!())])
  // Gives the whole project as text, in which a block can be found by its opcode, such as
  // 'looks_show'.
  const program = async () => run<string>(await ideOf(page), 'return vm.toJSON()')
  await takePart(page, service)

  // A file becomes a download, whatever it is.
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-files-'))
  await downloadInto(page, folder)
  // An SVG is a file that a browser could just as well show as a page, so it puts the download to
  // the test.
  const url = service.origin + assets.put('cat.svg', '<svg xmlns="http://www.w3.org/2000/svg"/>')
  messaging.write(teacher, `u-${student}`, { type: 'file', url, name: '小猫.svg', size: 2048 })
  await click(page, '小猫.svg（2Kb）')
  // The list has to hold this one name alone; until the download is finished, the poll may find
  // something else there.
  await expect.poll(() => readdirSync(folder)).toEqual(['小猫.svg'])
  rmSync(folder, { recursive: true })
  messaging.write(teacher, `u-${student}`, {
    type: 'file',
    url: `${url}-gone`,
    name: '没有了.txt',
    size: 1024,
  })
  await click(page, '没有了.txt（1Kb）')
  await sees(page, '文件已失效')
  // Dropped on the page, it opens nowhere.
  const session = await page.createCDPSession()
  const data = { items: [], files: [join(import.meta.dirname, 'pages/index.html')], dragOperationsMask: 1 }
  // A drop has to follow an enter and an over, as when a hand drags the file. Whether the browser
  // opened it as a page is checked at the very end, by looking for file: addresses.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, x: 300, y: 650, data })

  // The task that comes again leaves what has been made of it, also while the page is loaded anew.
  tell({ type: 'MAIN_QUESTION', id: 76 })
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
  // Stands for the child's own work: the sample opened above is changed by one block, which has to
  // be found again after the reload.
  await run(await ideOf(page), 'workspace.newBlock("looks_show").initSvg()')
  await expect.poll(program).toContain('looks_show')
  tell({ type: 'MAIN_QUESTION', id: 76 })
  // The request hangs until entry() is called. Message and film are thus sent while the page has
  // not yet entered the chat, and have to reach it afterwards.
  const entry = control.disturb('/login_tim', { delay: Infinity })
  await refresh()
  messaging.write(teacher, `u-${student}`, '继续上课啦')
  // The first two questions get the stops: 71 at 1 second and 75 at 3.
  tell({
    type: 'VIDEO',
    id: 31,
    name: '小猫学走路',
    pauses: [1, 3].map((pause_time, index) => ({ pause_time, question_id: questions[index]!.id })),
  })
  entry()
  await takePart(page, service)
  expect(await program()).toContain('looks_show')

  // What the teacher has sent meanwhile follows. Stars that are granted come once.
  await sees(page, '谁会飞？')
  const texts = await page.$$eval('p.bubble', lines => lines.map(({ innerText }) => innerText))
  // Exactly one line: the message was neither lost while the page was away nor shown twice.
  expect(texts).toEqual(['继续上课啦'])
  await page.locator('li:nth-child(2) .option').click()
  await click(page, '提交')
  await sees(page, '一次通过')
  // A copy, since the object in the service may change. The comparison after the reload would
  // otherwise hold the object against itself and find no second grant.
  const granted = { ...stars[student] }
  await refresh()
  await takePart(page, service)

  // A film that cannot be played leads on.
  await sees(page, '你想去哪里玩？')
  expect(stars[student]).toEqual(granted)
  await page.locator('.option').click()
  await click(page, '提交')
  await sees(page, '播放失败')
  await click(page, '取消')
  // Giving up the lost explanation has to lead past the stop at 3 seconds.
  await plays(page, 3.5)

  // A sample that cannot be opened stops nobody, and goes when the next one comes or the class ends.
  const sample = (name: string) => ({
    type: 'SAMPLES',
    name,
    project_url: `${service.origin}/lessons/samples/${name}.sb3`,
  })
  // This failure is not lifted, so each sending of 'lost' brings the box up again.
  control.disturb('lost.sb3', { status: 500 })
  tell(sample('lost'))
  await click(page, '先不载入')
  tell(sample('lost'))
  await sees(page, '载入失败')
  // The box is left standing this time. The next sample, which does open, has to take it away.
  tell(sample('walked'))
  await expect.poll(program).toContain('looks_say')
  const noBox = () =>
    page.waitForFunction(() => !document.body.innerText.includes('载入失败'), { polling: 100 })
  await noBox()
  tell(sample('lost'))
  await sees(page, '载入失败')
  // The end of the class has to clear the box without a press on its buttons.
  tell({ type: 'CLASS_OVER' })
  await noBox()
  // Covers all pages of the browser, because a dropped file could also have opened in a new one.
  const opened = (await page.browser().pages()).map(other => other.url())
  expect(opened.filter(address => address.startsWith('file:'))).toEqual([])
})

test('film and question have the chat beside them also when they lie over a dialog of the IDE', async ({
  service,
  open,
}) => {
  const { account, lessons, messaging } = service.control.areas
  const student = account.first.id
  lessons.set(student, [{ startsIn: -60_000, courseFields: course }])
  const token = service.control.sessions.start(student)
  const page = await open(`static/web/index.html?token=${token}#/scratch`)
  await hurryFilms(page)
  await takePart(page, service)
  const ide = await ideOf(page)
  await ide.evaluate(() => localStorage.setItem('library_guide', 'true'))
  await choose(ide, '添加')
  // The IDE's dialog takes the chat's room, so the chat's return below is due to the film and not
  // to its having stayed.
  await page.waitForSelector('aside.shown', { hidden: true })
  messaging.command(teacher, `u-${student}`, video)
  await page.waitForSelector('aside.shown', { visible: true })
  await picture(page, 'film-over-dialog')
  await sees(page, '谁会飞？')
  await page.waitForSelector('aside.shown', { visible: true })
  await picture(page, 'question-over-dialog')
  await page.locator('li:nth-child(2) .option').click()
  await click(page, '提交')
  // The question has to be gone before the film is put away, or the chat could still be standing
  // there on its account.
  await page.waitForFunction(() => !document.querySelector('[role=dialog][aria-label="选一选"]'))
  const putAway = { type: 'CONTINUE_CLASS', status: false, sequenceNumber: 90 }
  messaging.command(teacher, `u-${student}`, putAway)
  // With film and question gone, the IDE's dialog is on top again and the chat has to give way. It
  // returns when the dialog is left.
  await page.waitForSelector('aside.shown', { hidden: true })
  await choose(ide, '返回')
  await page.waitForSelector('aside.shown', { visible: true })
})
