import { writeCookie } from '#common/cookies'
import { replaceLaunchToken } from '../launch-params'
import { useRootStore } from '../stores/root'

declare global {
  interface Window {
    /** A shell around the page may ask for the token this way. */
    RegisterHandler?(token: string): void
  }
}

/** Keeps a new login for this page and the others of the site. */
export function keepLogin(token: string): void {
  writeCookie('token', token)
  // The home page opens with it.
  localStorage.setItem('token', JSON.stringify(token))
  // The next load reads the address first.
  replaceLaunchToken(token)
  useRootStore().token = token
  window.RegisterHandler?.(token)
}
