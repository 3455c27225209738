import { askBox } from '#platform/shell/message-box'
import type { ShellWindow } from '#platform/shell/shell-window'
import { stopHungPage } from '#platform/shell/stop-hung-page'
import { watchHungPages } from '#platform/shell/watch-hung-pages'
import type { Application } from './application'

/** How each window is opened again. */
const openers = new WeakMap<ShellWindow, () => void>()

/** A page that hangs is thrown away when the student agrees; the others stay as they are. */
export function recoverHungWindows(app: Application): void {
  watchHungPages(app.shell, async (window, answered) => {
    let hung = true
    void answered.then(() => (hung = false))
    await warn(app, window, '页面卡住了，请点击确认按键重新加载页面', answered)
    if (hung && (await stopHungPage(window))) await reopenWindow(app, window)
  })
}

let lastEnd = Number.NEGATIVE_INFINITY

/** The browser has ended by itself, with all these windows: they come back, but not again and again. */
export async function recoverBrowser({ launch }: Application, windows: ShellWindow[]): Promise<void> {
  const again = performance.now() - lastEnd < 60_000
  lastEnd = performance.now()
  const lost = windows.filter(window => openers.has(window))
  if (again || !lost.length) return
  launch.reopening = true
  await Promise.all(lost.map(window => new Promise<void>(done => window.events.once('closed', () => done()))))
  for (const window of lost) openers.get(window)!()
  launch.reopening = false
}

/** One for all windows that were lost together. */
let question: Promise<void> | undefined

/**
 * Makes the window come back where its page stood last. A lost page is loaded anew in its place, where it finds the work
 * that was open; a page that hangs might do so again with that work, and gets a new window.
 */
export function recover(
  app: Application,
  window: ShellWindow,
  open: () => void,
  address = () => window.address,
): void {
  openers.set(window, open)
  let lastLoss = Number.NEGATIVE_INFINITY
  window.events.on('lost', async () => {
    // What fails by itself would do so again and again.
    const again = performance.now() - lastLoss < 60_000
    lastLoss = performance.now()
    if (window.closing) return
    if (again) {
      // The browser's own page about the loss offers to load it, too.
      const back = new Promise<true>(done => window.events.once('loaded', () => done(true)))
      question ??= warnOfFailure(app, window, back).finally(() => (question = undefined))
      if (await Promise.race([back, question])) return
    }
    await window.load(address())
  })
}

export function warnOfFailure(
  app: Application,
  window: ShellWindow,
  until?: Promise<unknown>,
): Promise<void> {
  return warn(app, window, '页面加载失败，请点击确认按键重新加载页面', until)
}

async function warn(
  { shell }: Application,
  window: ShellWindow,
  text: string,
  until?: Promise<unknown>,
): Promise<void> {
  await askBox(shell, window, { title: '提示', text, buttons: ['确认'], until })
}

/** Puts a new window in the place of this one; after five failed loads the whole application starts again. */
export async function reopenWindow({ launch, relaunch }: Application, window: ShellWindow): Promise<void> {
  if (window.closing) return
  if (launch.loadFailures >= 5) {
    await relaunch()
    return
  }
  launch.reopening = true
  await window.destroy()
  openers.get(window)?.()
  launch.reopening = false
}
