import { hostPage, idePage } from '../page'
import { setIdeMode } from '../store/mode'
import type { IdeSession } from './session'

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
