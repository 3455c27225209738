import type { Application } from './application'
import { readLaunch } from './launch-values'
import { closeAllWindows, openLookUpWindow, openMainWindow, openRobotPreview } from './windows'

/** Closes everything and opens the portal as the student of the remembered token; the application keeps running. */
async function openAsStudent(app: Application): Promise<void> {
  const { launch } = app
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
    launch.token = values.token
    await openAsStudent(app)
  } else {
    openMainWindow(app)
  }
}

/** An address of the scheme, on systems that hand it to the running application as an event of its own. */
export async function handleSchemeAddress(app: Application, address: string): Promise<void> {
  const { launch, shell } = app
  Object.assign(launch, readLaunch(address))
  if (launch.openCount > 0) {
    if (launch.lookUrl) openLookUpWindow(app)
    else openRobotPreview(app, launch.previewQuery, launch.previewTitle)
  }
  launch.openCount++
  if (!launch.token) return
  launch.tokenStart = true
  if (shell.windows.size > 0) await openAsStudent(app)
}
