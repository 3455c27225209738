import { deployment } from '#common/deployment'
import type { ClassMode } from '#main/channels'
import type { CourseKind } from '../course-kind'
import { ipcBridge } from '../desktop/ipc-bridge'
import { $message } from '../feedback/toast'
import { useRootStore } from '../stores/root'
import { $tracker } from '../tracker'
import { launchAddresses, webAddress } from './addresses'
import type { LaunchRequest } from './request'

/** For what a browser lacks. */
export const onlyDesktop = '请前往客户端进入'

/** Tells the student to wait, and answers true, while the application looks for a new version of itself. */
export function updateCheckRuns(): boolean {
  const running = useRootStore().checkUpdateStatus
  if (running) $message.warning('检测更新中，请稍后再试')
  return running
}

export function logLaunch(): void {
  $tracker.info({ event_id: 'open_teach_system', code: 0, message: '进入教学系统' })
}

export function openWindow(kind: CourseKind, mode: ClassMode, { params, guide }: LaunchRequest): void {
  const { online, local } = launchAddresses(kind, {
    portal: location.href,
    site: deployment().siteOrigin,
    token: useRootStore().token,
    params,
  })
  ipcBridge.send(kind === 'python' ? 'open_python' : 'open_scratch', mode, online, local, guide)
}

/** On the school's web site the class takes the place of the portal. */
export function openInThisPage({ params }: LaunchRequest): void {
  // The class client keeps it for its own pages in this tab. Of the work before, it would open once more.
  sessionStorage.removeItem('project_url')
  location.href = webAddress(location.host, navigator.userAgent, useRootStore().token, params)
}
