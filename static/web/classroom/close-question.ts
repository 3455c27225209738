import type { IdeGui } from '#ide/gui/host/ide-gui'
import { closeWindow } from '../shell/class-window'
import { $vloading } from '../shell/services/loading-cover'
import { $msgBox } from '../shell/services/message-box'

let asking = false

/** The student wants to close the window: offers to save the open work first. */
export async function closeAfterQuestion(ide: IdeGui): Promise<void> {
  if (asking) return
  asking = true
  const answer = await ask({
    title: '退出创作平台',
    msg: '要在关闭之前存储对当前作品的更改吗？',
    confirmButtonText: '保存',
    cancelButtonText: '不保存',
  })
  if (answer !== 'close') {
    if (answer === 'confirm') await saveWork(ide)
    closeWindow()
  }
  asking = false
}

/** Tries as often as the student wants; who gives up closes without saving. */
async function saveWork(ide: IdeGui): Promise<void> {
  $vloading.show('作品保存中')
  try {
    await ide.saveProjectOnProgress()
  } catch {
    $vloading.hide()
    const answer = await ask({ title: '保存失败', msg: '请点击确认重新保存作品' })
    if (answer === 'confirm') await saveWork(ide)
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
