/*
 * Measures how long the class window takes to show a usable editor and to go away again, next to
 * an empty browser window. In each measuring pass the editor goes first and the empty window
 * second, and both report their times through the same `note`. Times of day are read inside the
 * pages and subtracted here, so the trip back to the test adds nothing to them.
 */
import { pressClose, type TestApp } from './harness/app'
import { browserAside } from './harness/bare-browser'
import { ideFrame } from './harness/class-ide'
import { home, moment, type Note, painted, press, ratios, withApp } from './harness/waits'

const figures = [
  ['"图形编程" to the first block that can be dragged', 'an empty window of the browser', 3.5, 300],
  ['"图形编程" to the first paint of the class window', 'an empty window of the browser', 2],
  // 100 ms on a computer that opens an empty window in 285 ms.
  ['longest freeze while the editor opens', 'an empty window of the browser', 0.35, 50],
  ['closing the class window to the home page', 'an empty window of the browser', 2, 500],
] as const

/** How long a class window takes to open and to close. */
export default async () => {
  const aside = await browserAside()
  try {
    return await withApp(app =>
      ratios(figures, async note => {
        await openings(app, note)
        note('an empty window of the browser', await aside.emptyWindow())
      }),
    )
  } finally {
    // The separate browser is not part of `app`, so it has to be closed here, also when a
    // measurement throws.
    await aside.close()
  }
}

/** An editor is opened and closed again. */
async function openings(app: TestApp, note: Note<typeof figures>): Promise<void> {
  const pressed = await press(await home(app), '图形编程')
  const page = await app.page('class')
  const ready = await moment(await ideFrame(page), () => {
    // Coordinates inside the IDE start at its frame. With the frame at (0, 60), a block at left
    // 100, top 200 and height 40 is tested at (105, 220) here and at (105, 280) in the outer page.
    // The outer test must find the frame itself, or something of the outer page still lies over
    // the block.
    const frame = frameElement!.getBoundingClientRect()
    const blocks = [...document.querySelectorAll('.blocklyToolboxFlyout .blocklyDraggable')]
    const canBeDragged = blocks.some(block => {
      // The first one of the first category.
      if (!block.textContent.startsWith('当绿旗被点击')) return false
      const { left, top, height } = block.getBoundingClientRect()
      const [x, y] = [left + 5, top + height / 2]
      const onPage = parent.document.elementFromPoint(frame.x + x, frame.y + y)
      return height > 0 && onPage === frameElement && block.contains(document.elementFromPoint(x, y))
    })
    // `false` keeps the wait going. The first true result is the time itself.
    return canBeDragged && Date.now()
  })
  note('"图形编程" to the first block that can be dragged', ready - pressed)
  note('"图形编程" to the first paint of the class window', (await moment(page, painted)) - pressed)
  note('longest freeze while the editor opens', await page.evaluate(longestTask))

  await app.windows('class')
  await pressClose(page)
  await page.waitForSelector('[role=alertdialog]')
  // The clock starts at the answer to the question, so the time the dialog takes to appear is not
  // counted.
  const left = await press(page, '不保存')
  const back = await moment(await app.page('main'), () => {
    // The text can be in the document while the flash screen still covers it, so the text alone
    // would end the wait too early.
    const covered = document.getElementById('flashScreen') !== null
    return !covered && document.body.innerText.includes('欢迎来到塔沃米优王国') && Date.now()
  })
  note('closing the class window to the home page', back - left)
}

/** Runs in the page, and knows of its frames too. */
function longestTask(): Promise<number> {
  return new Promise(done => {
    // `buffered` delivers tasks that ended before this call, which is why it can be asked after
    // the editor has opened. Tasks of 80 and 140 ms give 140. Only the first call of `done`
    // counts, so the timer's 50 matters only when no entry came.
    new PerformanceObserver(list => done(Math.max(...list.getEntries().map(task => task.duration)))).observe({
      type: 'longtask',
      buffered: true,
    })
    // None was long enough to be noted.
    setTimeout(done, 1000, 50)
  })
}
