import { now } from '#common/clock'
import { useRootStore } from '../stores/root'

/** Asks for a new version. Until there is something to ask, the check ends at once and frees the class launches. */
export async function checkUpdateInit(): Promise<void> {
  const root = useRootStore()
  if (root.checkUpdateFlag) return
  root.SET_LAST_CHECK_UPDATE_TIME(now())
  root.SET_CHECK_UPDATE_FLAG(true)
  root.SET_CHECK_UPDATE_STATUS(false)
}
