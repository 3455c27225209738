import { $EventBus } from '../event-bus'

let stay = new AbortController()

/** Ends when the login page comes or another student takes over: what was asked then is not for the next child. */
export const studentStay = (): AbortSignal => stay.signal

$EventBus.on('pageShown', ({ login }) => {
  if (login) stay.abort()
  else if (stay.signal.aborted) stay = new AbortController()
})
$EventBus.on('studentLeft', () => {
  stay.abort()
  stay = new AbortController()
})
