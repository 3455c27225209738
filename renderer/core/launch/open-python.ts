/*
 * Opens a Python class, in a window of the desktop client or in place of the portal on the web,
 * and answers whether it did. Tablet and update check refuse before the launch is logged; the
 * self-test comes after that and only outside the web build.
 */
import { $iPad } from '../desktop/tablet-app'
import { $msgBox } from '../feedback/msg-box'
import { $message } from '../feedback/toast'
import { isWebBuild } from '../platform'
import { $tracker } from '../tracker'
import { logLaunch, onlyDesktop, openInThisPage, openWindow, updateCheckRuns } from './open-window'
import type { LaunchRequest } from './request'

/** Opens Python lessons, homework and works, once the interpreter has proved that it runs. */
export async function openPython(request: LaunchRequest): Promise<boolean> {
  if ($iPad.isIpad) {
    $message.warning('iPad端暂不支持python,请使用电脑客户端')
    return false
  }
  if (updateCheckRuns()) return false
  logLaunch()
  if (isWebBuild) {
    openInThisPage(request)
    return true
  }
  // Any answer counts as a failure and keeps the window shut. The student reads `showInfo`, the
  // log gets `errorInfo`.
  const failure = await pythonSelfTest()
  if (!failure) {
    openWindow('python', 'local', request)
    return true
  }
  $msgBox.alert({ title: 'python环境运行检测结果', msg: failure.showInfo, closeVisible: true })
  $tracker.info({ event_id: 'python_check', code: 0, message: failure.errorInfo })
  return false
}

/** What is wrong with the interpreter, or nothing. */
async function pythonSelfTest() {
  const desktop = globalThis.tavomiDesktop
  if (!desktop) return { errorInfo: onlyDesktop, showInfo: onlyDesktop }
  return desktop.capabilities.python.selfTest()
}
