import type { Application } from './application'
import { readLaunch } from './launch-values'
import { allLetGo } from './student-change'
import { closeAllWindows, openLookUpWindow, openMainWindow, openRobotPreview } from './windows'

/** Logins that came with a link, until it is known whether the school takes them. */
const confirming = new Set<string>()

/**
 * Closes everything and opens the portal as the student of this token; the application keeps running. Any page can hold
 * an address with a made-up token: that signs nobody out.
 */
async function openAsStudent(app: Application, token: string): Promise<void> {
  const { launch } = app
  // The school may take its time to confirm it, and whoever sees nothing presses the link again.
  if (confirming.has(token)) return
  confirming.add(token)
  const isKnown = await app.knowsToken(token).finally(() => confirming.delete(token))
  if (!isKnown) {
    openMainWindow(app)
    return
  }
  if (!(await allLetGo(app))) return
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
