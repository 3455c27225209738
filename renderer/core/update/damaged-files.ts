/*
 * Turns two messages of the main process into log records and, for damaged files, into a way out.
 * Each is heard once. Damage leads either to online classes or to a record, followed in an
 * installation by a box whose button starts the download.
 */
import { ipcBridge } from '../desktop/ipc-bridge'
import { $msgBox } from '../feedback/msg-box'
import { useRootStore } from '../stores/root'
import { $tracker } from '../tracker'
import { lessonIsNear } from './lesson-near'

/** Hears what the main process finds in the page folders, whose files it compares with their sums. */
export function followFileCheck(): void {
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
  const { installation, replaceable } = globalThis.tavomiDesktop?.facts ?? {}
  // Nothing is recorded or asked in this case: when the account cannot replace the installation,
  // or a lesson starts within five minutes or runs, classes just move online.
  if (installation && (!replaceable || lessonIsNear())) {
    useRootStore().classMode = 'online'
    return
  }
  $tracker.error({ event_id: 'static_js_md5_error', code: 1, message: '学生静态文件js md5 异常' })
  // Without an installation, or without the desktop's facts, there is nothing to reinstall, so the
  // record is all that happens.
  if (!installation) return
  await $msgBox.alert({
    title: '提示',
    msg: '亲爱的用户，您的应用文件被意外损坏，请点击按钮重新安装软件',
    confirmButtonText: '重新安装',
    forEverybody: true,
  })
  // Runs only after the box has been answered, so no download starts unasked.
  ipcBridge.sendList.downloadUpdateApp()
}
