import type { ShellWindow } from '#platform/shell/shell-window'
import { type Application, sendTo } from './application'
import { readLaunch } from './launch-values'
import { closeAllWindows, openLookUpWindow, openMainWindow, openRobotPreview } from './windows'

/**
 * Whether a class or Python window may close because somebody else signs in. Its page asks the student when there is
 * unsaved work.
 */
function letsGo(app: Application, window: ShellWindow | undefined): Promise<boolean> | true {
  if (!window || window.closing || !app.gates.get(window)?.guardsStudent) return true
  void window.show()
  sendTo(window, 'student_change')
  return new Promise(done => {
    const settle = (agreed: boolean) => {
      for (const end of listening) end()
      done(agreed)
    }
    const listening = [
      window.events.on('closed', () => settle(true)),
      app.shell.events.on('message', (from, channel, [agreed]) => {
        if (from === window && channel === 'student_change_answer') settle(agreed === true)
      }),
    ]
  })
}

/**
 * Closes everything and opens the portal as the student of this token; the application keeps running. Any page can hold
 * an address with a made-up token: that signs nobody out.
 */
async function openAsStudent(app: Application, token: string): Promise<void> {
  const { launch } = app
  if (!(await app.knowsToken(token))) {
    openMainWindow(app)
    return
  }
  // One after the other, so that the student has one question at a time.
  for (const window of [app.classWindow, app.pythonWindow]) if (!(await letsGo(app, window))) return
  launch.token = token
  launch.tokenStart = true
  launch.reopening = true
  await closeAllWindows(app)
  launch.reopening = false
  openMainWindow(app)
}

/**
 * A second start of the application, with its arguments: the program and what it was given.
 * Only an address as the one thing given counts.
 */
export async function handleSecondInstance(app: Application, args: string[]): Promise<void> {
  const { launch } = app
  const argument = args.length === 2 ? args[1]! : ''
  const values = readLaunch(argument)
  if (argument.includes('lookURL')) {
    launch.lookUrl = values.lookUrl
    openLookUpWindow(app)
  } else if (argument.includes('lookRovik')) {
    openRobotPreview(app, values.previewQuery, values.previewTitle)
  } else if (values.token) {
    await openAsStudent(app, values.token)
  } else {
    openMainWindow(app)
  }
}

/** An address of the scheme, on systems that hand it to the running application as an event of its own. */
export async function handleSchemeAddress(app: Application, address: string): Promise<void> {
  const { launch, shell } = app
  const { token, ...values } = readLaunch(address)
  Object.assign(launch, values, { token: '' })
  if (launch.openCount > 0) {
    if (launch.lookUrl) openLookUpWindow(app)
    else openRobotPreview(app, launch.previewQuery, launch.previewTitle)
  }
  launch.openCount++
  if (!token) return
  if (shell.windows.size > 0) await openAsStudent(app, token)
  else Object.assign(launch, { token, tokenStart: true })
}
