/*
 * Opens a robot class in a window of the desktop client, or warns the student and answers false.
 * All refusals come before `logLaunch`, so only launches that go ahead are logged.
 */
import { $iPad } from '../desktop/tablet-app'
import { $message } from '../feedback/toast'
import { isWebBuild } from '../platform'
import { logLaunch, onlyDesktop, openWindow, updateCheckRuns } from './open-window'
import type { LaunchRequest } from './request'

/** Opens robot lessons, homework and works. The web site has none. */
export async function openRobot(request: LaunchRequest): Promise<boolean> {
  if ($iPad.isIpad) {
    $message.warning('iPad端暂不支持Rovik,请使用电脑客户端')
    return false
  }
  if (isWebBuild) {
    $message.warning(onlyDesktop)
    return false
  }
  if (updateCheckRuns()) return false
  logLaunch()
  openWindow('rovik', 'local', request)
  return true
}
