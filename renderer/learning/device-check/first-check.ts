import { $globalStore } from '../../core/desktop/global-store'

const key = 'firstCheckDevice'
const offeredKey = 'deviceCheckOffered'

/** Whether a check has been handed in from this computer; the Python class page reads the key too. */
export const firstCheck = {
  /** True once in each run of the application, until a check has been handed in. */
  comesByItself(): boolean {
    if (localStorage.getItem(key) !== null || $globalStore.getItem(offeredKey)) return false
    $globalStore.setItem(offeredKey, true)
    return true
  },
  over: () => localStorage.setItem(key, '1'),
}
