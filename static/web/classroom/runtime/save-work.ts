import { $vloading } from '../../shell/services/loading-cover'
import { answerTo } from '../../shell/services/message-box'

/**
 * Saves the open work before the student leaves it, as often as the student wants to try. False when the student gives
 * up, and goes on without a save.
 */
export async function saveWork(save: () => Promise<unknown>): Promise<boolean> {
  $vloading.show('作品保存中')
  try {
    await save()
    return true
  } catch {
    $vloading.hide()
    const question = { title: '保存失败', msg: '请点击确认重新保存作品', closeVisible: true, isUnshift: true }
    return (await answerTo(question)) === 'confirm' && (await saveWork(save))
  } finally {
    $vloading.hide()
  }
}
