import { closeWindow } from '../shell/class-window'
import { loginLayer } from '../shell/entry/sign-in-again'
import { answerTo } from '../shell/services/message-box'
import { saveWork } from './runtime/save-work'

/** How the open work is saved with the service, kept on this computer, or let go. */
interface OpenWork {
  saveProjectOnProgress(): Promise<unknown>
  saveLocalProject(): Promise<void>
  clearLocalProject(): Promise<void>
}

let asking = false

/** The student wants to close the window: offers to save the open work first. */
export async function closeAfterQuestion(ide: OpenWork): Promise<void> {
  if (loginLayer.open) {
    // Nobody can be asked or save now: the work stays on this computer, and is saved the next time.
    await ide.saveLocalProject().catch(() => {})
    return closeWindow()
  }
  if (asking) return
  asking = true
  const answer = await answerTo({
    title: '退出创作平台',
    msg: '要在关闭之前存储对当前作品的更改吗？',
    confirmButtonText: '保存',
    cancelButtonText: '不保存',
    closeVisible: true,
    isUnshift: true,
  })
  const settled =
    answer === 'confirm'
      ? await saveWork(() => ide.saveProjectOnProgress())
      : answer === 'cancel' || undefined
  if (settled !== undefined) {
    // What could not be saved stays on this computer, and is saved the next time.
    await (settled ? ide.clearLocalProject() : ide.saveLocalProject()).catch(() => {})
    closeWindow()
  }
  asking = false
}
