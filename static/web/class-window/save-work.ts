import { loginLayer, signInAgain } from '../shell/entry/sign-in-again'
import { $vloading } from '../shell/services/loading-cover'
import { answerTo } from '../shell/services/message-box'

/**
 * Saves the open work before the student leaves it, as often as the student wants to try. False when the student gives
 * up and leaves without a save, nothing when the student stays.
 * @param isShown the editor covers itself meanwhile, and says why
 */
export async function saveWork(save: () => Promise<unknown>, isShown = false): Promise<boolean | undefined> {
  if (!isShown) $vloading.show('作品保存中')
  try {
    await save()
    return true
  } catch {
    $vloading.hide()
    if (loginLayer.open) {
      await signInAgain()
      return await saveWork(save, isShown)
    }
    const answer = await answerTo({
      title: '保存失败',
      msg: '请点击确认重新保存作品',
      confirmButtonText: '确认',
      closeVisible: true,
      isUnshift: true,
    })
    if (answer === 'confirm') return await saveWork(save, isShown)
    return answer === 'cancel' ? false : undefined
  } finally {
    $vloading.hide()
  }
}
