/*
 * Lays five kinds of interruption over the second classroom and checks that the page below stands
 * still and comes back as it was. An `Interruption` knows how to begin and end itself; `covered`
 * and `uncovered` do so and wait until the page has followed, while `look` takes the snapshots
 * that are compared. Interruptions from one list meet a playing film, an open question, a reward,
 * an explaining film and a task put aside. These stages belong to one lesson, so each starts where
 * the one before has left it.
 */
import type { Page } from 'puppeteer-core'
import type { Course } from '#common/school/lesson'
import type { RoomEntry } from '#common/school/media-room'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { icon, task } from '#service/lessons/lesson-questions'
import { place, run } from '#test/harness/blocks'
import { ideOf } from '#test/harness/class-ide'
import { beginLesson, command } from '#test/harness/second-class'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { PersonPage } from './pages/teacher'

declare const person: PersonPage

/** What may come while a child watches, answers or works, and covers all of it. */
interface Interruption {
  name: string
  /** What is seen of it. */
  selector: string
  begin(): unknown
  end(): unknown
  /** Afterwards the film waits until somebody plays it. */
  stopsFilm?: true
}

const choice = (id: number) => ({
  id,
  type: 'DANXUAN',
  content: { question: `第${id}题：谁会飞？` },
  answer: { options: [icon('bird'), icon('turtle')], choices: [{ which: 0 }] },
})
/**
 * The stops are paired with the questions by their position: index 0 gives 00:06 and question 71,
 * index 4 gives 00:16 and question 75. A stop added in the middle would shift the numbers of those
 * behind it.
 */
const courseFields: Partial<Course> = {
  videos: [
    {
      id: 31,
      type: 'MAIN',
      name: '小猫学走路',
      cover_url: '/lessons/pictures/course-1.svg',
      pauses: ['00:06', '00:09', '00:12', '00:14', '00:16'].map((pause_time, index) => ({
        pause_time,
        question_id: 71 + index,
      })),
    },
  ],
  questions: [
    {
      id: 71,
      type: 'TIANKONG',
      content: { question: '一共走了___步' },
      answer: { choices: [{ text: 30 }] },
    },
    choice(72),
    choice(73),
    {
      id: 74,
      type: 'ZHUGUANDANXUAN',
      content: { question: '你想带小猫去哪里玩？' },
      answer: { options: [{ ...icon('rocket'), video_url: '/media/lesson.mp4' }] },
    },
    { id: 75, type: 'FREESTYLE', tip: task('点击绿旗') },
  ],
}

/** What the child sees and can do, as far as it is to outlive an interruption. */
const look = (page: Page) =>
  page.evaluate(() => {
    // The layers are the direct children of `#scratch`, so whatever is found inside one stands for
    // its whole layer.
    const row = (selector: string) => document.querySelector(selector)?.closest('#scratch > div')
    // A layer that is held carries `inert` itself. The result is empty when nothing matches, so an
    // absent question differs from one that waits.
    const state = (selector: string) => {
      const found = row(selector)
      return found && (found.matches('[inert]') ? 'waits' : 'is free')
    }
    const films = [...document.querySelectorAll<HTMLVideoElement>('#scratch [role=region] video')]
    return {
      workspace: state('#ideIframe'),
      question: state('[aria-label$="题"]'),
      task: state('[aria-label="课堂任务"]'),
      clock: document.querySelector('header time')?.textContent,
      answer: document.querySelector<HTMLInputElement>('[aria-label="第1空"]')?.value,
      films: films.filter(({ paused }) => !paused).length,
    }
  })

/** Whether it lies over the stage, the middle and the three buttons of a task. */
const liesOnTop = (page: Page, selector: string) =>
  page.waitForFunction(
    wanted => {
      const row = document.querySelector(wanted)?.closest('#scratch > div')
      const points = [
        [60, 200],
        [470, 330],
        [300, 28],
      ] as const
      // `elementFromPoint` gives the topmost element, so a layer that is present but lies below
      // another one fails here.
      return row && points.every(([x, y]) => row.contains(document.elementFromPoint(x, y)))
    },
    { polling: 100 },
    selector,
  )

test('whatever covers the page holds what lies below, and leaves it as it was', { timeout: 400_000 }, async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons, rtc, secondClass } = control.areas
  const id = account.first.id
  const student = `u-${id}`
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, courseFields, tim_rtc_sdk: true }])
  const token = control.sessions.start(id)
  // A second page plays the teacher who shares a screen. Its `person` has to exist before the
  // first interruption calls it.
  const sharer = await open('test/pages/teacher.html', { errorsExpected: true })
  await sharer.waitForFunction(() => 'person' in globalThis)
  const page = await open(`static/web/index.html?token=${token}#/scratch`)
  await beginLesson(page)
  // The request for the status shows that the page is connected, so the commands below reach it.
  await expect.poll(() => secondClass.received(events.SYNC_ALL_STATUS).length).toBe(1)

  const screen = rtc.entry('t-s-301', `class-${lesson!.series * 10}`)
  const interruptions: Interruption[] = [
    {
      name: 'shared screen',
      selector: '#share video',
      begin: () => sharer.evaluate((entry: RoomEntry) => person.enter(entry), screen),
      end: () => rtc.remove('t-s-301'),
    },
    {
      name: 'slides',
      selector: '[aria-label="ppt上课"]',
      begin: () => command(service, student, '加入ppt画板', '1000', '562', '0'),
      end: () => command(service, student, '离开ppt画板'),
      stopsFilm: true,
    },
    {
      name: 'round table',
      selector: '[aria-label="圆桌"]',
      async begin() {
        // The command brings just an invitation; the table covers the page once the child has
        // accepted.
        command(service, student, '进入圆桌', `${student},`)
        await page.locator('[aria-label="邀请加入圆桌讨论"] button').click()
      },
      end: () => command(service, student, '退出圆桌', 'quit'),
      stopsFilm: true,
    },
    {
      name: 'rest',
      selector: '.rest',
      begin: () => secondClass.tell(student, events.REST_TIME_UPDATE, { id: student, rest: 60 }),
      end: () => secondClass.tell(student, events.REST_TIME_UPDATE, { id: student, rest: 0 }),
    },
    {
      name: 'device test',
      selector: '[aria-label="设备检测"]',
      async begin() {
        // The flag has to be set before the command, since the page looks for it when the test is
        // to open.
        await page.evaluate(() => sessionStorage.setItem('testsDevices', '1'))
        command(service, student, '测试设备')
      },
      // Nothing is pressed to close the test; `uncovered` waits until it has left the page.
      end: () => page.evaluate(() => sessionStorage.removeItem('testsDevices')),
    },
  ]
  // The names follow the order of the list above, and the cast hides a mismatch from the compiler.
  // An entry put in front would shift them.
  const [, slides, table, rest] = interruptions as [Interruption, Interruption, Interruption, Interruption]
  // The device test takes its time.
  const short = interruptions.slice(0, 4)

  // The state is polled because layers and films may follow a moment after the cover has appeared.
  const covered = async ({ begin, selector }: Interruption) => {
    await begin()
    await liesOnTop(page, selector)
    await expect.poll(() => look(page)).toMatchObject({ workspace: 'waits', films: 0 })
  }
  const uncovered = async ({ end, selector }: Interruption) => {
    await end()
    await page.waitForFunction(gone => !document.querySelector(gone), { polling: 100 }, selector)
  }
  const films = (count: number) => expect.poll(async () => (await look(page)).films).toBe(count)

  // A film plays.
  command(service, student, '课程视频', '31')
  for (const interruption of interruptions) {
    await films(1)
    // The first question waits at 00:06. Ten seconds back from anywhere before it is the
    // beginning, which keeps the film clear of the question through all the rounds.
    await page.locator('[title="后退10s"]').click()
    await covered(interruption)
    await picture(page, `covered-film-${interruption.name}`)
    await uncovered(interruption)
    if (interruption.stopsFilm) await page.locator('.over[title="播放"]').click()
  }

  // A question is open.
  await sees(page, '填空题')
  // The gap is an input and adds no text, so the three underscores of the question vanish from the
  // sentence.
  const sentence = await page.$eval('p:has([aria-label="第1空"])', text => text.textContent)
  expect(sentence?.replace(/\s/g, '')).toBe('一共走了步')
  await page.locator('[aria-label="第1空"]').fill('30')
  for (const interruption of short) {
    await covered(interruption)
    const before = await look(page)
    expect(before).toMatchObject({ question: 'waits', answer: '30' })
    // Longer than a second, so that a clock still counting seconds would show another time and
    // fail the comparison.
    await new Promise(done => setTimeout(done, 1100))
    expect(await look(page)).toEqual(before)
    await uncovered(interruption)
    await expect.poll(() => look(page)).toMatchObject({ question: 'is free', answer: '30', films: 0 })
  }

  // The reward shows.
  for (const interruption of [slides, rest, table]) {
    // Confirms questions 71, 72 and 73 in turn. The option picked at the end of a round belongs to
    // the next question, in the last round to the opinion, 74.
    await click(page, '确定')
    await covered(interruption)
    // The reward runs out while it is covered, so the lesson must go on properly from below the
    // cover.
    await page.waitForFunction(() => !document.querySelector('[aria-label="米优星"]'), { polling: 100 })
    await uncovered(interruption)
    if (interruption.stopsFilm) await page.locator('.over[title="播放"]').click()
    await page.waitForSelector('[role="option"]')
    await page.locator('[role="option"]').click()
  }

  // A film explains an opinion. The lesson's own waits, whatever the teacher says.
  await click(page, '确定')
  await films(1)
  command(service, student, '播放视频')
  await picture(page, 'explaining-film')
  await covered(slides)
  await uncovered(slides)
  // Slides leave the lesson's own film waiting for a press, but the explaining film goes on
  // without one. A count of 1 also shows that the teacher's command has not started the other.
  await films(1)
  expect(await look(page)).toMatchObject({ question: 'waits', workspace: 'waits' })
  // A failed film ends the explanation at once, and the lesson moves on to its last stop.
  await page.$eval('[aria-label="课程"] video', video => video.dispatchEvent(new Event('error')))

  // A task is put aside.
  await sees(page, '操作题')
  await page.locator('[aria-label="操作scratch题"] [title="关闭"]').click()
  const free = { workspace: 'is free', task: 'is free', films: 0 }
  await expect.poll(() => look(page)).toMatchObject(free)
  const ide = await ideOf(page)
  const blocks = () => run<number>(ide, 'return workspace.getAllBlocks().length')
  const before = await blocks()
  const { x, y } = await place(ide, 'event_whenflagclicked')
  // Selects the block, so that a Delete which got through to the workspace would remove it and
  // change the count.
  await page.mouse.click(x, y)
  for (const interruption of interruptions) {
    await covered(interruption)
    await page.keyboard.press('Delete')
    await uncovered(interruption)
    await expect.poll(() => look(page)).toMatchObject(free)
    expect(await blocks()).toBe(before)
  }
  // The counterpart: with nothing on top the same key does delete, which shows that the rounds
  // above were able to fail.
  await page.mouse.click(x, y)
  await page.keyboard.press('Delete')
  await expect.poll(blocks).not.toBe(before)
  // Who closes the chat goes on with the program.
  await page.locator('aside [contenteditable]').click()
  await page.locator('[title=收起]').click()
  // Focus has to be inside the frame of the IDE, or keys pressed next would go to the page around
  // it.
  expect(await ide.evaluate(() => document.hasFocus())).toBe(true)
  // What runs there is not heard below the task.
  const loudness = () => run<number>(ide, 'return vm.runtime.audioEngine.output.gain.value')
  await expect.poll(loudness).toBe(1)
  await click(page, '看任务')
  await expect.poll(() => look(page)).toMatchObject({ workspace: 'waits', question: 'is free' })
  await expect.poll(loudness).toBe(0)
})
