/*
 * Measures how long the app's pages stand still, next to the time in which a bare browser opens an
 * empty window. The default export keeps that browser for the whole run and hands `measure` to
 * `ratios`; each call lets `moments` note its figures in an app from `withApp`, then notes the
 * empty window. `moments` depends on its order: home page, editor opened from there, then a lesson
 * in which the teacher gives a task.
 */
import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { Service } from '#service/core/service'
import { account as teacher } from '#service/teacher'
import { pressClose, type TestApp, waitFor } from './harness/app'
import { browserAside } from './harness/bare-browser'
import { dragOut } from './harness/blocks'
import { uncoveredIde } from './harness/class-ide'
import { walkingCat } from './harness/film-questions'
import { longestFreeze } from './harness/longest-freeze'
import { click, enterLesson, sees } from './harness/sign-in'
import { home, type Note, press, ratios, withApp } from './harness/waits'

/**
 * The names here must be the same as those given to `note`; `as const` keeps them as literals in
 * the type that `Note` receives.
 */
const figures = [
  ['longest freeze while the home page opens', 'an empty window of the browser', 0.2, 50],
  ["longest freeze of the class window's own scripts", 'an empty window of the browser', 0.35, 50],
  ['the first press among the blocks to the next frame', 'an empty window of the browser', 0.3, 50],
  ['longest freeze while a task of the teacher opens', 'an empty window of the browser', 0.5, 50],
] as const

/** How long the page stands still where a child would notice. All is new to each round's browser, as to a new student's. */
export default async () => {
  // Started before the rounds, so its own start is in no figure.
  const aside = await browserAside()
  try {
    const measure = async (note: Note<typeof figures>) => {
      await withApp((app, service) => moments(app, service, note))
      note('an empty window of the browser', await aside.emptyWindow())
    }
    // Without `await` here, `finally` would close the browser while rounds still need it.
    return await ratios(figures, measure, 5)
  } finally {
    await aside.close()
  }
}

async function moments(app: TestApp, service: Service, note: Note<typeof figures>): Promise<void> {
  const main = await home(app)
  const opensHome = async () => {
    await main.reload()
    await home(app)
  }
  note('longest freeze while the home page opens', (await longestFreeze(main, opensHome)).own)

  const opensClass = async () => {
    await press(main, '图形编程')
    await uncoveredIde(await app.page('class'))
  }
  const scripts = await longestFreeze(main, opensClass, ['/static/web/', '/static/ide/'])
  note("longest freeze of the class window's own scripts", scripts.own)
  const editor = await app.page('class')
  // Has to come before anything else touches the blocks, or it would no longer be the first press.
  note('the first press among the blocks to the next frame', await firstPress(editor))
  await pressClose(editor)
  // The window asks about its work before it closes, so the answer can be pressed only once the
  // dialog is there.
  await editor.waitForSelector('[role=alertdialog]')
  await press(editor, '不保存')

  const { page, task } = await enterClass(app, service)
  const ide = await uncoveredIde(page)
  await dragOut(ide, 'event_whenflagclicked', { x: 900, y: 400 })
  // The dragged block must count as unsaved work before the task comes, because `opensTask` ends
  // when a work has reached the service.
  await ide.waitForFunction(() => (globalThis as unknown as IdePage).tavoIde!.openProject.unsaved)
  const opensTask = async () => {
    task()
    // What gives way to it goes there, with its cover.
    await waitFor('the work', () => service.control.areas.works.works.length)
  }
  // Much of it may be waiting for the picture of the stage.
  note('longest freeze while a task of the teacher opens', (await longestFreeze(page, opensTask)).whole)
}

/** A lesson that has begun, and what has its teacher give a task. */
async function enterClass(app: TestApp, { control }: Service): Promise<{ page: Page; task(): void }> {
  const { account, lessons, liveClass, messaging } = control.areas
  const { id } = account.first
  const question = { id: 76, location: 'MAIN', type: 'FREESTYLE', content: { sample_id: 5 } }
  lessons.set(id, [{ startsIn: -60_000, courseFields: { questions: [question], samples: [walkingCat] } }])
  const main = await home(app)
  // The page was already open when the lesson was set, so it is loaded anew.
  await main.reload()
  await enterLesson(main)
  const page = await app.page('class')
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  await waitFor('the child in class', () => liveClass.joins.length)
  const record = { type: 'MAIN_QUESTION', id: question.id, sequenceNumber: 1 }
  // Handed back unsent, so that the caller can send it inside the measured span.
  return { page, task: () => messaging.command(teacher, `u-${id}`, record) }
}

/** From the press to the next frame, which comes when the page no longer stands still. */
async function firstPress(page: Page): Promise<number> {
  const ide = await uncoveredIde(page)
  // The promise travels inside an object, because `evaluateHandle` would wait for a bare one, and
  // the click that settles it comes only afterwards.
  const touched = await ide.evaluateHandle(() => {
    const answered = new Promise<number>(done => {
      // Both times count from the page's time origin: a press stamped 5000 whose next frame runs
      // at 5180 gives 180 milliseconds.
      const answer = ({ timeStamp }: Event) =>
        requestAnimationFrame(() => done(performance.now() - timeStamp))
      // Capturing on the window hears the press before handlers further in can stop it.
      addEventListener('pointerdown', answer, { capture: true, once: true })
    })
    return { answered }
  })
  // Beside the scripts.
  await page.mouse.click(1000, 600)
  return touched.evaluate(({ answered }) => answered)
}
