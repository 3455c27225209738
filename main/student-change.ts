import type { ShellWindow } from '#platform/shell/shell-window'
import { type Application, sendTo } from './application'
import { pageAnswer, wantsToBeHeard } from './page-answer'

/**
 * Whether a class or Python window may close because its student makes room for another. Its page asks when there is
 * unsaved work.
 * @param token a login of the home page. When it is the same student's, the page takes it over and the window stays.
 */
export async function letsGo(
  app: Application,
  window: ShellWindow | undefined,
  token?: string,
): Promise<boolean> {
  if (!wantsToBeHeard(app, window)) return true
  void window.show()
  sendTo(window, 'student_change', token)
  const answer = await pageAnswer(app, window, 'student_change_answer')
  return !answer || answer[0] === true
}

/** Asks one window after the other, so that the student has one question at a time. */
export async function allLetGo(app: Application): Promise<boolean> {
  for (const window of [app.classWindow, app.pythonWindow]) if (!(await letsGo(app, window))) return false
  return true
}

/** Ends the class windows of the student who signs out on the home page; false when the work in one is to go on. */
export async function leaveClassWindows(app: Application): Promise<boolean> {
  if (!(await allLetGo(app))) return false
  await Promise.all([app.classWindow?.destroy(), app.pythonWindow?.destroy()])
  return true
}
