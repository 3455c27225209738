import { onScopeDispose } from 'vue'
import { $EventBus } from '../event-bus'

/** Ends when the student leaves the page: whatever comes late must not follow to the next one. */
export function useVisit(): AbortSignal {
  const visit = new AbortController()
  onScopeDispose($EventBus.on('pageLeft', () => visit.abort()))
  onScopeDispose(() => visit.abort())
  return visit.signal
}
