import { closeWindow } from '../shell/class-window'
import { $vloading } from '../shell/services/loading-cover'
import { $msgBox } from '../shell/services/message-box'

/** How the open work is saved with the service, kept on this computer, or let go. */
interface OpenWork {
  saveProjectOnProgress(): Promise<unknown>
  saveLocalProject(): Promise<void>
  clearLocalProject(): Promise<void>
}

let asking = false

/** The student wants to close the window: offers to save the open work first. */
export async function closeAfterQuestion(ide: OpenWork): Promise<void> {
  if (asking) return
  asking = true
  const answer = await ask({
    title: '退出创作平台',
    msg: '要在关闭之前存储对当前作品的更改吗？',
    confirmButtonText: '保存',
    cancelButtonText: '不保存',
  })
  if (answer !== 'close') {
    const settled = answer === 'cancel' || (await saveWork(ide))
    // What could not be saved stays on this computer, and is saved the next time.
    await (settled ? ide.clearLocalProject() : ide.saveLocalProject()).catch(() => {})
    closeWindow()
  }
  asking = false
}

/** Tries as often as the student wants; false when the student gives up, and the window closes without a save. */
async function saveWork(ide: OpenWork): Promise<boolean> {
  $vloading.show('作品保存中')
  try {
    await ide.saveProjectOnProgress()
    return true
  } catch {
    $vloading.hide()
    const answer = await ask({ title: '保存失败', msg: '请点击确认重新保存作品' })
    return answer === 'confirm' && (await saveWork(ide))
  } finally {
    $vloading.hide()
  }
}

type Question = Parameters<typeof $msgBox.confirm>[0]

function ask(question: Question): Promise<'confirm' | 'cancel' | 'close'> {
  return $msgBox.confirm({ ...question, closeVisible: true, isUnshift: true }).then(
    () => 'confirm',
    ({ message }) => message,
  )
}
