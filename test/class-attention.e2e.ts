/*
 * Plays a teacher who interrupts a student's film, question and task in seven ways, and checks
 * that what was going on halts and then returns as it was. `look` sums up the student's page as a
 * small state, which the tests poll against four expected ones. `interrupt` runs an entry of
 * `attentions` from beginning to end around such a state. The parts of the test depend on their
 * order, since the film's stops lead from the questions to the task.
 */
import type { Page } from 'puppeteer-core'
import { SnapshotStatus } from '#common/school/class-socket'
import type { Course } from '#common/school/lesson'
import { roundTable } from '#service/live-class/round-table'
import { account as teacher } from '#service/teacher'
import { run } from '#test/harness/blocks'
import { ideOf, spriteNames } from '#test/harness/class-ide'
import { startClass } from '#test/harness/class-people'
import { walkingCat, walkTask, whoFlies } from '#test/harness/film-questions'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const praised = [71, 72, 73]
const course: Partial<Course> = {
  questions: [...praised.map(whoFlies), walkTask],
  samples: [walkingCat],
}
const film = { type: 'VIDEO', id: 31, name: '小猫学走路' }
/**
 * The stops come at 15, 16 and 17 seconds for the three questions and at 18 for 74.
 */
const pauses = [...praised, 74].map((question_id, index) => ({ pause_time: 15 + index, question_id }))

/** Runs in the class page: what the student can do there, and what goes on. */
function look() {
  // Being visible isn't enough: an element under an `inert` ancestor can be seen but not used, and
  // that is how something may wait behind the teacher's things.
  const free = (selector: string) => {
    const element = document.querySelector<HTMLElement>(selector)
    return element !== null && !element.closest('[inert]') && element.checkVisibility()
  }
  return {
    films: [...document.querySelectorAll('video')].filter(video => video.closest('.player') && !video.paused)
      .length,
    question: free('[role=dialog][aria-label="选一选"]'),
    task: free('[title="查看课堂任务"]') && free('.submit'),
    ide: free('#ideIframe'),
  }
}
type State = ReturnType<typeof look>

const films: State = { films: 1, question: false, task: false, ide: true }
const asked: State = { films: 0, question: true, task: false, ide: false }
const works: State = { films: 0, question: false, task: true, ide: true }
const nothing: State = { films: 0, question: false, task: false, ide: false }

const clock = (page: Page) =>
  page.$eval('[role=dialog][aria-label="选一选"] time', element => element.textContent)
/**
 * Sets players alone, leaving other videos on the page, such as camera pictures, as they are.
 */
const goTo = (page: Page, second: number) =>
  page.evaluate(to => {
    for (const video of document.querySelectorAll('video'))
      if (video.closest('.player')) video.currentTime = to
  }, second)

test('whatever the teacher shows, film, question and task wait for its end', {
  timeout: 400_000,
}, async ({ service, startApp, open }) => {
  const { liveClass, messaging } = service.control.areas
  // The next thing comes while the child is still praised.
  const app = await startApp({ screen: [1280, 800], ownPace: true })
  const { id, page } = await startClass({ service, app, open, lesson: { courseFields: course } })
  // The number is read from the service's clock for every command, so later commands don't carry a
  // lower one than earlier ones as long as that clock runs forward.
  const tell = (record: object) =>
    messaging.command(teacher, `u-${id}`, { ...record, sequenceNumber: service.control.now() })
  const ide = await ideOf(page)
  // Polls the whole state, because the page follows the teacher's commands with a delay.
  const state = () => expect.poll(() => page.evaluate(look))
  const board = liveClass.joinBoard(id, () => {})
  await sees(page, '在线')

  interface Attention {
    begin(): unknown
    end(): unknown
    /** Seen as long as it lasts. */
    shows: string
    /** Beside it the student can go on programming. */
    leavesIde?: true
  }
  // An entry's `begin` and `end` are awaited by `interrupt`. The end of the shared project gives
  // back nothing to wait for, since its promise would stay without an answer; its text going away
  // is the sign instead.
  const attentions: Record<string, Attention> = {
    'shared-project': {
      // Its answer comes with the project, on a busy machine late.
      begin: () =>
        liveClass
          .shareIde(id, {
            status: SnapshotStatus.synsnapshot,
            projectUrl: `${service.origin}/lessons/samples/walk.sb3`,
          })
          .catch(() => {}),
      // Nobody answers this.
      end: () => void liveClass.shareIde(id, { status: SnapshotStatus.default }).catch(() => {}),
      shows: '老师分享中',
    },
    'shared-screen': {
      begin: () => liveClass.setRoom(id, { screenShareList: [id] }),
      end: () => liveClass.setRoom(id, { screenShareList: [] }),
      shows: '老师已经开启屏幕分享模式',
    },
    slides: {
      begin: () => board.change({ isOpen: true }),
      end: () => board.change({ isOpen: false }),
      shows: 'PPT讲课中',
      leavesIde: true,
    },
    table: {
      begin: () => liveClass.table(id, roundTable.begin(2001, id)),
      end: () => liveClass.table(id, roundTable.end()),
      shows: '抢麦环节',
    },
    lock: {
      begin: () => liveClass.setStatus(id, { lock: true }),
      end: () => liveClass.setStatus(id, { lock: false }),
      shows: '老师锁定了你的屏幕',
    },
    break: {
      begin: () => tell({ type: 'CLASS_RECESS', recessNumber: 5 }),
      end: () => tell({ type: 'CLASS_CANCEL_RECESS' }),
      shows: '休息时间还有',
    },
    camera: {
      begin: () => liveClass.setStatus(id, { teacherCameraSetTopStatus: true }),
      end: () => liveClass.setStatus(id, { teacherCameraSetTopStatus: false }),
      shows: '屏幕分享置顶模式',
    },
  }
  const hasGone = (text: string) =>
    page.waitForFunction(gone => !document.body.innerText.includes(gone), { polling: 100 }, text)

  /** One thing after the other takes the class's attention. */
  async function interrupt(before: State, during?: () => Promise<unknown>, names = Object.keys(attentions)) {
    // The state is checked twice: while the thing shows, nothing but perhaps the workspace is
    // free, and afterwards the earlier state is back in full. Slides free the workspace just where
    // it was free before, so not during a question.
    for (const name of names) {
      const { begin, end, shows, leavesIde } = attentions[name]!
      await begin()
      await sees(page, shows)
      await state().toEqual({ ...nothing, ide: leavesIde === true && before.ide })
      await picture(page, `attention-${name}`)
      await during?.()
      await end()
      await hasGone(shows)
      await state().toEqual(before)
    }
  }

  tell({ ...film, pauses })
  await state().toEqual(films)
  // Going back to second 1 in each interruption keeps the film, which plays on in between, from
  // reaching its first stop at 15.
  await interrupt(films, () => goTo(page, 1))
  // One second before the first stop, so the question comes by playing and not by a jump over it.
  await goTo(page, 14)

  await sees(page, '谁会飞？')
  await page.locator('.option').click()
  await state().toEqual(asked)
  // The answer chosen before must still be chosen after all seven interruptions, and the
  // question's clock must stand still for the 1.5 seconds of each.
  await interrupt(asked, async () => {
    const time = await clock(page)
    await new Promise(done => setTimeout(done, 1500))
    expect(await clock(page)).toBe(time)
  })
  expect(await page.$$eval('.option.chosen', options => options.length)).toBe(1)

  // While the child is praised, the next thing comes: the film goes on only after it.
  for (const name of ['slides', 'shared-project', 'table']) {
    await sees(page, '谁会飞？')
    await page.locator('::-p-xpath(//*[@role="option"][b="B"])').click()
    await click(page, '提交')
    await sees(page, '一次通过，奖励双倍')
    const { begin, end, shows } = attentions[name]!
    await begin()
    await sees(page, shows)
    // The praise has to close even under the interruption. With the question gone, the film must
    // still stand, or the child would miss part of it.
    await page.waitForFunction(() => !document.querySelector('[role=dialog][aria-label="选一选"]'))
    expect(await page.evaluate(look)).toMatchObject({ films: 0 })
    await end()
    // The film goes on, and comes to its next stop.
  }

  await sees(page, '开始操作了！')
  await state().toEqual(works)
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
  const scripts = () => run<number>(ide, 'return workspace.getTopBlocks(false).length')
  await expect.poll(scripts).toBe(1)
  // A game may run there: it goes on hearing the keys, whatever the child presses beside it.
  const hearsKeys = () => expect.poll(() => ide.evaluate(() => document.hasFocus()))
  await page.focus('#ideIframe')
  for (const button of ['课堂任务', '开始动手']) await click(page, button)
  await sees(page, '忘了怎么做？')
  await page.mouse.click(640, 400)
  await hearsKeys().toBe(true)
  await page.locator('[title=和老师聊天]').click()
  await hearsKeys().toBe(true)
  // Typing to the teacher is the exception: the text field needs the keys, and closing the chat
  // gives them back to the editor.
  await page.locator('[title=打字]').click()
  await page.locator('aside textarea').click()
  await hearsKeys().toBe(false)
  await page.locator('[title=收起]').click()
  await hearsKeys().toBe(true)
  // What is chosen in the workspace would go, if the keys still reached it.
  for (const name of Object.keys(attentions)) {
    // A block is chosen first, so that a Delete reaching the editor would remove the script and
    // change the count from 1 to 0. During slides no key is pressed, because the workspace is in
    // use then and Delete would rightly work.
    await run(ide, 'Blockly.getFocusManager().focusNode(workspace.getTopBlocks(false)[0])')
    await interrupt(works, name === 'slides' ? undefined : () => page.keyboard.press('Delete'), [name])
    expect(await scripts()).toBe(1)
    await hearsKeys().toBe(true)
  }
  // So it does below the film, which leaves the workspace free.
  await run(ide, 'Blockly.getFocusManager().focusNode(workspace.getTopBlocks(false)[0])')
  tell({ type: 'CONTINUE_CLASS', status: true })
  await state().toEqual(films)
  tell({ type: 'VIDEO_PLAY', status: false })
  await state().toEqual({ ...films, films: 0 })
  // Even with the film paused, a click beside the editor must not hand it the keys; the Delete
  // that follows would remove the chosen block.
  await page.locator('[title=收起]').click()
  await hearsKeys().toBe(false)
  await page.keyboard.press('Delete')
  expect(await scripts()).toBe(1)
  tell({ type: 'VIDEO_PLAY', status: true })
  await state().toEqual(films)
  // Beyond the last stop at 18, so no further question or task comes up. When the film no longer
  // plays, the editor gets the keys back.
  await goTo(page, 19.5)
  await state().toEqual({ ...films, films: 0 })
  await hearsKeys().toBe(true)
  expect(app.errors).toEqual([])
})
