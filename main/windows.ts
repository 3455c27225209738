import { parseQuery } from '#common/query'
import type { ShellWindow } from '#platform/shell/shell-window'
import { type Application, getGlobal, pageAddress, sendTo, setGlobal } from './application'
import type { ClassRequest } from './channels'
import { mainWindowDownload } from './courseware-download'
import { recover, reopenWindow, warnOfFailure } from './recovery'
import { letsGo } from './student-change'
import { applicationVersion } from './version'

const classBackground = '#363a70'
/** The sky of the portal's start picture. The plain colour stands at once, the gradient is drawn first. */
const portalBackground = 'linear-gradient(#4c7dff, #a6dcff) fixed #79acff'

function mainPageAddress({ token, tokenStart }: { token: string; tokenStart: boolean }): string {
  const query = `${token && `token=${encodeURIComponent(token)}`}&iswisdom=${tokenStart}`
  return pageAddress('renderer/index.html', query)
}

const mainSize = [1280, 820] as const

/** Title bar and borders of a window. */
const frame = { width: 2, height: 56 }

/** On a smaller screen the lower edge of the page would lie below the task bar. */
export function needsMaximising({ width, height }: { width: number; height: number }): boolean {
  return width < mainSize[0] + frame.width || height < mainSize[1] + frame.height
}

/** Opens the main window, or shows the open one as it is. With the first one come the shared values. */
export function openMainWindow(app: Application): void {
  const { launch, shell } = app
  launch.openCount++
  if (app.mainWindow?.closing === false) {
    void app.mainWindow.show()
    return
  }
  if (!getGlobal(app, 'globalStore')) setGlobal(app, 'globalStore', { globalStore: {} })
  const window = shell.openWindow({
    name: 'main',
    address: mainPageAddress(launch),
    size: [...mainSize],
    minimum: [960, 600],
    background: portalBackground,
    maximised: needsMaximising,
    beforeClose() {
      sendTo(window, 'mainWindow_close')
      // The page gets to note down how far its downloads are.
      return window.answers(300)
    },
  })
  app.mainWindow = window
  const { token } = launch
  // The page has the token now. A page opened later must not sign this student in again, but may come with another one.
  window.events.once('loaded', () => {
    if (launch.token === token) launch.token = ''
  })
  window.events.on('restored', () => sendTo(window, 'app_restore'))
  recover(
    app,
    window,
    () => openMainWindow(app),
    () => mainPageAddress(launch),
  )
  window.events.once('closed', () => {
    mainWindowDownload.cancel()
    if (app.mainWindow === window) app.mainWindow = undefined
  })
}

const addressOf = ([mode, onlineUrl, localUrl]: ClassRequest) => (mode === 'online' ? onlineUrl : localUrl)
/** Opens a window anew where the page of this one stands. */
const goOn = ({ address }: ShellWindow, [mode, , , guide]: ClassRequest): ClassRequest => [
  mode,
  address,
  address,
  guide,
]
const tokenIn = (address: string) => parseQuery(address.split(/[?#]/)[1] ?? '').token

function openGatedWindow(app: Application, name: 'class' | 'python', request: ClassRequest): ShellWindow {
  const window = app.shell.openWindow({
    name,
    address: addressOf(request),
    size: [1280, 800],
    maximised: true,
    background: classBackground,
    mayClose(reason) {
      const free = app.gates.get(window)?.closeScratchFlag !== false
      if (!free && reason === 'close') sendTo(window, 'window_close_request')
      return free
    },
  })
  app.launch.guide = request[3] === true
  setGlobal(app, 'isTestEnvironment', false)
  setGlobal(app, 'electronVersion', applicationVersion)
  setGlobal(app, 'scratchData', { closeScratchFlag: true })
  // A page that is gone answers no question.
  window.events.on('lost', () => app.gates.delete(window))
  window.events.once('closed', () => app.gates.delete(window))
  return window
}

/** Shows the open window again, as it is. To another student it gives way once the work in it is safe. */
async function showAgain(
  app: Application,
  window: ShellWindow,
  request: ClassRequest,
  open: () => void,
): Promise<void> {
  const token = tokenIn(addressOf(request))
  if (token !== tokenIn(window.options.address) && (await letsGo(app, window, token))) {
    app.launch.reopening = true
    await window.destroy()
    open()
    app.launch.reopening = false
    return
  }
  void window.show().then(() => window.maximise())
  sendTo(window, 'open_window')
}

export function openClassWindow(app: Application, ...request: ClassRequest): void {
  if (app.classWindow?.closing === false) {
    void showAgain(app, app.classWindow, request, () => openClassWindow(app, ...request))
    return
  }
  const window = openGatedWindow(app, 'class', request)
  app.classWindow = window
  window.events.on('navigating', () => app.gates.delete(window))
  recover(app, window, () => openClassWindow(app, ...goOn(window, request)))
  window.events.once('closed', () => {
    if (app.classWindow === window) app.classWindow = undefined
  })
}

export function openPythonWindow(app: Application, ...request: ClassRequest): void {
  if (app.pythonWindow?.closing === false) {
    void showAgain(app, app.pythonWindow, request, () => openPythonWindow(app, ...request))
    return
  }
  const window = openGatedWindow(app, 'python', request)
  app.pythonWindow = window
  window.events.once('loadFailed', async () => {
    await warnOfFailure(app, window)
    app.launch.loadFailures++
    await reopenWindow(app, window)
  })
  recover(app, window, () => openPythonWindow(app, ...goOn(window, request)))
  window.events.once('closed', () => {
    if (app.pythonWindow === window) app.pythonWindow = undefined
  })
}

/**
 * What the first start opens: the page that its address names and nothing else, or the portal. A made-up token in the
 * address must not take the place of the student who signed in last.
 */
export async function openFirstWindow(app: Application): Promise<void> {
  const { token, previewQuery, previewTitle } = app.launch
  if (token && !(await app.knowsToken(token))) Object.assign(app.launch, { token: '', tokenStart: false })
  if (openLookUpWindow(app)) return
  if (previewQuery) openRobotPreview(app, previewQuery, previewTitle)
  else openMainWindow(app)
}

/** Shows an outside page, apart from everything that is ours. False when the address is none of a web page. */
export function openLookUpWindow({ shell, launch }: Application): boolean {
  if (!/^https?:\/\//i.test(launch.lookUrl) || !URL.canParse(launch.lookUrl)) return false
  shell.openWindow({
    name: 'lookup',
    page: 'outside',
    address: launch.lookUrl,
    size: [1280, 800],
    background: classBackground,
  })
  return true
}

export function openRobotPreview(app: Application, query: string, title: string): void {
  if (!query) return
  const window = app.shell.openWindow({
    name: 'preview',
    address: pageAddress('static/ide_rovik/index.html', query.replaceAll('@', '&')),
    size: [1280, 800],
    background: classBackground,
    title: title || undefined,
  })
  recover(app, window, () => openRobotPreview(app, query, title))
  // The page's own title takes the place of the wanted one while it loads.
  if (title) window.events.once('loaded', () => setTimeout(() => void window.setTitle(title), 3000))
}

/** Opens the gate of the class windows and closes every window. */
export async function closeAllWindows(app: Application): Promise<void> {
  app.gates.clear()
  await Promise.all([...app.shell.windows].map(window => window.close()))
}
