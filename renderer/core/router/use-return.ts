import { onScopeDispose } from 'vue'

/** Runs whenever the student comes back to the window: what the page shows may have changed elsewhere meanwhile. */
export function useReturn(lookAgain: () => void): void {
  window.addEventListener('focus', lookAgain)
  onScopeDispose(() => window.removeEventListener('focus', lookAgain))
}
