import { ipcBridge } from '../desktop/ipc-bridge'
import { $iPad } from '../desktop/tablet-app'
import { router } from '../router/router'
import { useRootStore } from '../stores/root'

/** Ends the session; the tablet app does that itself, with its own login page. */
export function endSession(): void {
  if ($iPad.isIpad) return void $iPad.logout()
  useRootStore().logOut()
  router.push({ name: 'login' })
}

let waiting: (() => void) | undefined

/** Signs the student out. Class windows close before: afterwards nothing in them could be saved. */
export function signOut(): void {
  // The student may have stayed the last time.
  waiting?.()
  waiting = ipcBridge.once('student_may_leave', endSession)
  if (globalThis.tavomiDesktop) ipcBridge.send('student_leaves')
  else endSession()
}
