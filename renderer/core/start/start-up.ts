import { watch } from 'vue'
import { hasWebGl } from '#common/device-check/webgl'
import { $iPad } from '../desktop/tablet-app'
import { pageDialogs } from '../feedback/page-dialogs'
import { openBlocks } from '../launch/open-blocks'
import { isDesktopClient, isDev, isWebBuild } from '../platform'
import { router } from '../router/router'
import { pageStore } from '../stores/page-store'
import { useRootStore } from '../stores/root'
import { useSettingStore } from '../stores/setting'
import { $tracker } from '../tracker'
import { beginUpdateCheck } from '../update/check-for-update'
import { measureCpuUsage } from './cpu-usage'
import { firstPageShown } from './first-page'
import { getMediaAccess } from './media-access'
import { opening } from './opened-by-link'
import { probeScreenCapture } from './screen-capture'
import { tellDownloads } from './tell-downloads'
import { checkResolving } from './zoom'

/** What the portal does when its page opens, before anything shows. */
export function startUp(): void {
  const root = useRootStore()
  root.logIn(opening.token || undefined)
  if (opening.isWisdom) {
    root.isWisdom = true
    // Before the update check is marked as running, which would refuse it.
    openBlocks({ params: 'iswisdom=true', type: 'startCreating', source: 'home' })
  }
  if (root.token || $iPad.isIpad) root.loadProfile()
  else router.push({ name: 'login' })
  if (!isWebBuild) {
    probeScreenCapture()
    getMediaAccess()
    checkResolving()
    let settled: ReturnType<typeof setTimeout>
    window.addEventListener('resize', () => {
      checkResolving()
      // The outer size may still be the old one.
      clearTimeout(settled)
      settled = setTimeout(checkResolving, 500)
    })
    // The system is still putting the new version in place.
    if (pageStore.get('installIng')) router.push({ name: 'installApp' })
  }
  if (isDesktopClient) {
    root.checkUpdateStatus = true
    void router.isReady().then(beginUpdateCheck)
    // Elsewhere there is no such check, which the reminder would have to wait for.
  } else if (root.token) pageDialogs.$attendClassReminder?.startPolling()
  useSettingStore().init()

  watch(
    () => root.checkUpdateStatus,
    running => {
      if (running) return
      pageDialogs.$attendClassReminder?.startPolling()
    },
  )
  tellDownloads()
  // The browser's way back shows the page as it was left, with lists that are old by now.
  addEventListener('pageshow', ({ persisted }) => persisted && location.reload())
}

/** Notes down what the computer can do. */
export async function reportComputer(): Promise<void> {
  if (isWebBuild) return
  // The first drawing surface of a page takes a moment.
  await firstPageShown()
  const webgl = hasWebGl()
  $tracker.info({
    event_id: 'webgl_support',
    code: webgl ? 0 : 1,
    message: webgl ? '支持webgl' : '不支持webgl',
  })
  if (!isDesktopClient || isDev) return
  const value = await measureCpuUsage().catch(() => undefined)
  if (value === undefined) return
  $tracker.info({ event_id: 'home_page_system_cpu', message: '首页cpu占用情况', code: 0, payload: { value } })
}

export function closeFlashScreen(): void {
  setTimeout(() => document.getElementById('flashScreen')?.remove(), 200)
}
