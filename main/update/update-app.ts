import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { watchSpeed } from '#common/slow-download'
import { clearAway } from '#platform/disk/held-files'
import { askBox } from '#platform/shell/message-box'
import { ConnectionLost, download, PackageRefused } from '#platform/updater/download'
import { install } from '#platform/updater/installed-versions'
import { type Application, sendTo } from '../application'
import type { ChannelHandlers } from '../channel-handlers'
import { classesAreClosed, whenClassesClose } from '../restart'
import { userDataFolder } from '../user-data'
import { readUpdateInfo, type UpdateInfo } from './update-info'
import { installation } from './updates-folder'
import { listVersion } from './windows-program-list'

/** Fewer bytes a second make a download slow. */
const leastSpeed = 100_000

let info: UpdateInfo | undefined
let running: AbortController | undefined
/** Once taken, the spare source stays for the life of the process. */
let usesSpare = false
/** Version that waits for the next start. */
let installed: string | undefined

/** The messages by which the portal steers the update. */
export const updateHandlers: ChannelHandlers = {
  set_update_info(_app, _from, given) {
    info = readUpdateInfo(given)
  },
  async choice_app_update(app) {
    const answer = await ask(app, '检测更新', '检测到塔沃米优有更新，是否马上更新', [
      '下次再更新',
      '马上更新',
    ])
    sendTo(app.mainWindow, answer === 1 ? 'appCanUpdate' : 'notUpdate')
  },
  start_download_app: app => void startDownload(app),
  end_download_app: () => running?.abort(),
  // Packages are always loaded whole, so a reinstallation is an update to the same version.
  download_update_app: app => sendTo(app.mainWindow, 'appCanUpdate'),
  update_app: app => sendTo(app.mainWindow, 'appCanUpdate'),
}

function ask(app: Application, title: string, text: string, buttons: string[]): Promise<number> {
  return askBox(app.shell, app.mainWindow, { title, text, buttons })
}

async function startDownload(app: Application): Promise<void> {
  running?.abort()
  if (!info || !installation) {
    sendTo(app.mainWindow, 'appUpdateErr', '没有可以下载的更新')
    return
  }
  const { version, address, spareAddress, sha512, size } = info
  if (version === installed) return offerRestart(app)
  running = new AbortController()
  const { signal } = running
  const speed = usesSpare ? undefined : watchSpeed(leastSpeed, () => void offerSpare(app, signal))
  signal.addEventListener('abort', () => speed?.end())
  const folder = join(userDataFolder, 'update')
  // A download that was given up still clears its file away when the one from the spare source has begun.
  const file = join(folder, `${version}${usesSpare ? '-spare' : ''}.zip`)
  let shown = 0
  try {
    mkdirSync(folder, { recursive: true })
    await download((usesSpare && spareAddress) || address, file, {
      sha512,
      size,
      signal,
      onProgress(progress) {
        if (speed) speed.received = progress.transferred
        // A message for every chunk would only keep the page busy.
        if (progress.percent < 100 && Date.now() - shown < 100) return
        shown = Date.now()
        sendTo(app.mainWindow, 'appDownloadProgress', { ...progress })
      },
    })
    speed?.end()
    await install(installation, file, version).finally(() => clearAway(file))
    // The next start runs it, also when the portal has given up the update for a lesson meanwhile.
    installed = version
    listVersion(version)
  } catch (error) {
    speed?.end()
    if (!signal.aborted && error instanceof ConnectionLost && !usesSpare) await offerSpare(app, signal)
    // It has begun anew from the other source, or made way for a lesson.
    if (signal.aborted) return
    usesSpare = true
    sendTo(app.mainWindow, 'appUpdateErr', errorText(error))
    return
  }
  if (signal.aborted) return
  sendTo(app.mainWindow, 'updateDownloaded')
  await offerRestart(app)
}

/** What the student reads. */
function errorText(error: unknown): string {
  if (error instanceof PackageRefused)
    return `服务器没有给出安装包（${error.status}），请稍后再试，或联系您的服务老师。`
  const { code } = error as NodeJS.ErrnoException
  if (code === 'ENOSPC') return '电脑的磁盘满了，请腾出一些空间，再试一次。'
  // What still has a code is no failure of the network: something keeps us from writing.
  return code
    ? '更新没有写进电脑里，可能被杀毒软件拦住了，请再试一次，或联系您的服务老师。'
    : '可能是网络开小差了，再试一次吧！'
}

/** Begins anew from the other source, if the student wants it. @param signal of the download that is slow */
async function offerSpare(app: Application, signal: AbortSignal): Promise<void> {
  const text = '检测到您的下载更新速度偏慢，是否切换下载源'
  const answer = await ask(app, '切换更新地址', text, ['取消', '切换下载源'])
  if (answer !== 1 || signal.aborted) return
  usesSpare = true
  void startDownload(app)
}

/** The new version is in place already; the next start runs it, whenever that is. */
async function offerRestart(app: Application): Promise<void> {
  const answer = await ask(app, '塔沃米优', '最新版本已下载，将在重启程序后更新', ['现在重启'])
  if (answer !== 0) return sendTo(app.mainWindow, 'notUpdate')
  if (await classesAreClosed(app)) return app.relaunch()
  await whenClassesClose(app)
  await offerRestart(app)
}
