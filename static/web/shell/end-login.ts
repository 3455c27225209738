import { removeCookie } from '#common/cookies'
import { WebRouter } from './router'
import { useRootStore } from './stores/root'
import { WebConfig } from './web-config'

/** The service no longer knows the token: forget it and send the student to sign in again. */
export function endLogin(): void {
  removeCookie('token')
  useRootStore().setToken('')
  goToLogin()
}

/** The web site has a login page of its own; a page from the application's folder shows its route. */
export function goToLogin(): void {
  sessionStorage.setItem('form2scratch', '1')
  if (WebConfig.isRemotePage) location.href = `${location.origin}/zone/login`
  else WebRouter.replace({ name: 'login' })
}

/** Keeps students without a token away from the pages that need one. */
export function installRouteGuard(): void {
  WebRouter.beforeEach(({ meta }) => {
    if (!meta.Auth || useRootStore().token) return true
    goToLogin()
    return false
  })
  WebRouter.afterEach(({ meta }, _from, failure) => {
    if (!failure && meta.title) document.title = meta.title
  })
}
