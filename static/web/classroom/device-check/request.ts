import { ref } from 'vue'
import { $EventBus } from '../../shell/services/event-bus'

declare module '../../shell/services/event-bus' {
  interface ClassEvents {
    /** `done` runs when the check has ended, or when none is due. @param force a whole check in any case */
    'checkDevice:startTestDevice': [force: boolean, done: () => void]
  }
}

/** What the check shows; nothing while none runs. */
export const shownCheck = ref<'whole' | 'network'>()

/** Checks microphone, camera, speaker and network, as far as it is due. Never fails. */
export function checkDevice(force = false): Promise<void> {
  return new Promise(done => {
    // A page without the overlay has nothing to wait for.
    if (!$EventBus.emit('checkDevice:startTestDevice', force, done)) done()
  })
}
