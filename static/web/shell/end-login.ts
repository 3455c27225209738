import { removeCookie } from '#common/cookies'
import { signInAgain } from './entry/sign-in-again'
import { WebRouter } from './router'
import { useRootStore } from './stores/root'
import { WebConfig } from './web-config'

/** The service no longer knows the token: forget it and let the student sign in again. */
export function endLogin(): void {
  removeCookie('token')
  useRootStore().setToken('')
  goToLogin()
}

/**
 * Resolves when the student has signed in again on the login page that lies over the class page, whose open work stays
 * as it is. The web site has a login page of its own, which takes this one's place.
 */
export async function goToLogin(): Promise<void> {
  if (WebConfig.isRemotePage) {
    sessionStorage.setItem('form2scratch', '1')
    location.href = `${location.origin}/zone/login`
    await new Promise(() => {})
  }
  await signInAgain()
}

/** Keeps students without a token away from the pages that need one. */
export function installRouteGuard(): void {
  WebRouter.beforeEach(({ meta }) => {
    if (!meta.Auth || useRootStore().token) return true
    if (!WebConfig.isRemotePage) return { name: 'login', replace: true }
    goToLogin()
    return false
  })
  WebRouter.afterEach(({ meta }, _from, failure) => {
    if (!failure && meta.title) document.title = meta.title
  })
}
