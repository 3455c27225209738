import { isCancel } from 'axios'
import { now } from '#common/clock'
import { refusalOf } from '#common/http'
import { isForSystem } from '#common/school/upgrade'
import type { DesktopFacts } from '#main/desktop'
import { $Ajax } from '../api/ajax'
import { ipcBridge } from '../desktop/ipc-bridge'
import { $EventBus } from '../event-bus'
import { $msgBox } from '../feedback/msg-box'
import { studentStay } from '../feedback/student-stay'
import { isDesktopClient, isMac } from '../platform'
import { handOver } from '../router/hand-over'
import { router } from '../router/router'
import { pageStore } from '../stores/page-store'
import { useRootStore } from '../stores/root'
import { useSeriesStore } from '../stores/series'
import { $tracker } from '../tracker'
import { lessonIsNear, whenLessonIsNear } from './lesson-near'
import { outcomeOf } from './outcome'

/** Codes by which the service knows the packages. Linux has none: it says its name beside that of Windows. */
const UpgradePlatform = { macZip: 2, win32: 3 } as const

/** So long a silent service may take when a lesson is near. */
const patience = 5000

/** After so many milliseconds a restored window asks again. */
const updateAge = 30 * 60_000

function log(message: string): void {
  $tracker.info({ event_id: 'upgrade', code: 0, message })
}

/** The update waits for the next start. */
export function putOffUpdate(): void {
  const root = useRootStore()
  root.classMode = 'online'
  root.checkUpdateStatus = false
}

/** The check follows the question for the lesson, which the home page asks. A reload can happen on any page. */
export function beginUpdateCheck(): void {
  const { name, path } = router.currentRoute.value
  if (useRootStore().token && name !== 'home' && !path.startsWith('/updateApp')) askForLesson()
}

function askForLesson(): void {
  useSeriesStore()
    .loadCurrentLesson()
    .catch(() => {})
}

/** Looks for updates again when the last answer is old. */
function appRestore(): void {
  const root = useRootStore()
  if (!root.lastCheckUpdateTime || now() - root.lastCheckUpdateTime <= updateAge) return
  // A new check would begin the download anew, and out of sight: the page that tells of an error only leads home.
  if (router.currentRoute.value.path.startsWith('/updateApp')) return
  root.lastCheckUpdateTime = 0
  root.checkUpdateFlag = false
  root.checkUpdateStatus = false
  root.classMode = 'local'
  askForLesson()
}

/** Asks for a new version, once a page load. Class launches wait until the check has ended. */
async function checkForUpdate(isRetry = false): Promise<void> {
  const root = useRootStore()
  const desktop = globalThis.tavomiDesktop
  if (root.checkUpdateFlag || !isDesktopClient || !desktop || pageStore.get('installIng')) return
  // The student has left before the lessons came.
  if (!root.token) return
  // The home page loads the lesson again after a leave: a second check must not start beside the first.
  root.checkUpdateFlag = true
  log('检测app更新')
  const reply = await askForUpdate(desktop.facts)
  if (reply === 'loginEnded') {
    // The lessons of the next login start the check anew.
    root.checkUpdateFlag = false
    return
  }
  if (!reply) {
    if (!isRetry && !lessonIsNear() && (await wantsRetry())) {
      root.checkUpdateFlag = false
      return checkForUpdate(true)
    }
    // Whatever is wrong there, the child gets into class. The next start checks again.
    return checkPageFolders()
  }
  root.lastCheckUpdateTime = now()
  if (!desktop.facts.inApplicationsFolder) {
    await router.push({ name: 'macInstallError' })
    return
  }
  const offered = reply.data?.new_version_info
  const fits = isForSystem(String(offered?.resource_url), desktop.facts.os)
  ipcBridge.sendList.setUpdateInfo(fits ? offered : undefined)
  const outcome = outcomeOf({
    upgrade: reply.data?.upgrade,
    classNear: lessonIsNear(),
    replaceable: desktop.facts.installation && fits,
    isOthers: !desktop.facts.replaceable,
  })
  if (outcome === 'ask') ipcBridge.sendList.choiceAppUpdate()
  else if (outcome === 'download') startUpdate()
  else if (outcome === 'checkFolders') checkPageFolders()
  else putOffUpdate()
}

/** The service's answer; nothing when it fails, or does not come before a lesson is near. */
function askForUpdate({ os, version }: DesktopFacts) {
  const platform = isMac ? UpgradePlatform.macZip : UpgradePlatform.win32
  const answer = $Ajax
    .CheckUpgrade({ platform, version, ...(os === 'linux' && { system: os }) })
    .catch((failure: unknown) =>
      isCancel(failure) || refusalOf(failure)?.status === 401 ? ('loginEnded' as const) : undefined,
    )
  let endWatch = () => {}
  const lessonFirst = new Promise<undefined>(done => {
    endWatch = whenLessonIsNear(() => done(undefined), patience)
  })
  return Promise.race([answer, lessonFirst]).finally(endWatch)
}

/** False when a lesson has come near before the answer. Of a student who leaves nothing is heard. */
function wantsRetry(): Promise<boolean> {
  return new Promise(answer => {
    const over = new AbortController()
    const settle = (wanted: boolean) => {
      endWatch()
      over.abort()
      answer(wanted)
    }
    const endWatch = whenLessonIsNear(() => settle(false))
    const stay = studentStay()
    const leave = () => {
      endWatch()
      over.abort()
      useRootStore().checkUpdateFlag = false
    }
    // The login may have ended while the service was asked.
    if (stay.aborted) return leave()
    stay.addEventListener('abort', leave, { signal: over.signal })
    const { signal } = over
    $msgBox.alert({ title: '提示', msg: '检测更新异常，请点击重试！', signal }).then(() => settle(true))
  })
}

/** Downloads the new version, unless a class is near: then the update waits and classes open on the web site. */
function startUpdate(): void {
  if (lessonIsNear()) {
    putOffUpdate()
    return
  }
  useRootStore().checkUpdateStatus = true
  ipcBridge.sendList.startDownloadApp()
  router.push({ name: 'updateApp' })
}

function checkPageFolders(): void {
  useRootStore().checkUpdateStatus = false
  ipcBridge.sendList.checkStatic()
}

/** Hears what the main process says of the update. Called once, when the portal is mounted. */
export function followUpdate(): void {
  $EventBus.on('lessonAsked', () => checkForUpdate())
  ipcBridge.on('appCanUpdate', startUpdate)
  ipcBridge.on('notUpdate', checkPageFolders)
  ipcBridge.on('appUpdateErr', err => {
    useRootStore().checkUpdateStatus = false
    handOver('updateAppError', { err })
    router.push({ name: 'updateAppError' })
  })
  ipcBridge.on('updateDownloaded', () => {
    log('准备重启app安装')
    // The new version looks for it in this spelling.
    if (isMac) pageStore.set('installIng', true)
  })
  ipcBridge.on('app_restore', appRestore)
}
