import { $iPad } from '../desktop/tablet-app'
import { router } from '../router/router'
import { useRootStore } from '../stores/root'

/** Ends the session; the tablet app does that itself, with its own login page. */
export function signOut(): void {
  if ($iPad.isIpad) return void $iPad.logout()
  useRootStore().Logout()
  router.push({ name: 'login' })
}
