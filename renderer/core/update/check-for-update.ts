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
import { whenLessonIsNear } from './lesson-near'
import { outcomeOf } from './outcome'

/** Codes by which the service knows the packages. Linux has none: it says its name beside that of Windows. */
const UpgradePlatform = { macZip: 2, win32: 3 } as const

/** So long a silent service may take when a lesson is near. */
const patience = 5000

function log(message: string): void {
  $tracker.info({ event_id: 'upgrade', code: 0, message })
}

function openClassesOnline(): void {
  useRootStore().classMode = 'online'
}

/** The update waits for the next start. */
export function putOffUpdate(): void {
  openClassesOnline()
  useRootStore().checkUpdateStatus = false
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
    if (!isRetry && !useSeriesStore().classIsNear() && (await wantsRetry())) {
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
    classNear: useSeriesStore().classIsNear(),
    replaceable: desktop.facts.installation && fits,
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
      useRootStore().checkUpdateFlag = false
    }
    stay.addEventListener('abort', leave, { signal: over.signal })
    const signal = AbortSignal.any([stay, over.signal])
    $msgBox.alert({ title: '提示', msg: '检测更新异常，请点击重试！', signal }).then(() => settle(true))
  })
}

/** Downloads the new version, unless a class is near: then the update waits and classes open on the web site. */
function startUpdate(): void {
  if (useSeriesStore().classIsNear()) {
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
  ipcBridge.once('staticInfo', ({ webFolderInfo: web, ideFolderInfo: ide, isErr }) => {
    $tracker.info({
      event_id: 'ide_and_web_static_info',
      code: 0,
      message: 'ide和学生端的文件夹详情',
      payload: {
        ide_file_count: ide?.fileCount ?? null,
        ide_file_size: ide?.size ?? null,
        web_file_count: web?.fileCount ?? null,
        web_file_size: web?.size ?? null,
      },
    })
    if (isErr) $tracker.error({ event_id: 'static_info_error', code: 1, message: 'ide和学生端的文件夹异常' })
  })
  ipcBridge.once('ideOrWebMd5Unusual', reportDamage)
}

async function reportDamage(): Promise<void> {
  if (globalThis.tavomiDesktop?.facts.installation && useSeriesStore().classIsNear()) {
    openClassesOnline()
    return
  }
  $tracker.error({ event_id: 'static_js_md5_error', code: 1, message: '学生静态文件js md5 异常' })
  if (!globalThis.tavomiDesktop?.facts.installation) return
  await $msgBox.alert({
    title: '提示',
    msg: '亲爱的用户，您的应用文件被意外损坏，请点击按钮重新安装软件',
    confirmButtonText: '重新安装',
    forEverybody: true,
  })
  ipcBridge.sendList.downloadUpdateApp()
}
