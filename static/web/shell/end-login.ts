import { removeCookie } from '#common/cookies'
import { signInAgain } from './entry/sign-in-again'
import { WebRouter } from './router'
import { useRootStore } from './stores/root'
import { WebConfig } from './web-config'

/**
 * The service no longer knows the token: forgets it and lets the student sign in again, on a page that lies over the
 * open work. Answers the new token.
 */
export function endLogin(): Promise<string> {
  removeCookie('token')
  useRootStore().setToken('')
  return signInAgain()
}

/** Keeps students without a token away from the pages that need one. */
export function installRouteGuard(): void {
  WebRouter.beforeEach(({ meta }) => {
    if (!meta.Auth || useRootStore().token) return true
    if (!WebConfig.isRemotePage) return { name: 'login', replace: true }
    // The web site has a login page of its own.
    sessionStorage.setItem('form2scratch', '1')
    location.href = `${location.origin}/zone/login`
    return false
  })
  WebRouter.afterEach(({ meta }, _from, failure) => {
    if (!failure && meta.title) document.title = meta.title
  })
}
