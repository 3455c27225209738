import { hostPage, idePage } from '../page'
import { setIdeMode } from '../store/mode'
import type { IdeSession } from './session'

let isMissing = false

/**
 * Its project does not come, and nobody is to hand in the default one. A class page may have kept what the student has
 * made of it: the homework is left only when nothing of that has opened.
 */
export function missHomework(session: Pick<IdeSession, 'store' | 'product'>): void {
  if (hostPage.classInfo) isMissing = true
  else leaveHomework(session)
}

/** @param isMissingThere the host could not even ask for it */
export function leaveMissingHomework(session: IdeSession, isMissingThere: boolean): void {
  if (session.homeworkId && (isMissing || isMissingThere)) leaveHomework(session)
}

/** From here on the open project is an ordinary work. */
export function leaveHomework({ store, product }: Pick<IdeSession, 'store' | 'product'>): void {
  store.dispatch(setIdeMode(false))
  forgetHomework(product.works.hostRoute)
  idePage.tavoIde?.listenerList?.exitHomeworkModeLisener?.()
}

/** The host's page, loaded anew, opens this editor for the same student, and not for the homework. */
function forgetHomework(route: string): void {
  const token = new URLSearchParams(hostPage.location.search).get('token')
  const login = token ? `?token=${encodeURIComponent(token)}` : ''
  const address = `${hostPage.location.pathname}${login}${route}`
  hostPage.history.replaceState(hostPage.history.state, '', address)
}
