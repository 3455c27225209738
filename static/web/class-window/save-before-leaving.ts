import { loginLayer, signInAgain } from '../shell/entry/sign-in-again'
import { $vloading } from '../shell/services/loading-cover'
import { answerTo } from '../shell/services/message-box'
import { givesUp } from './gives-up'

interface SaveManner {
  /** The editor covers itself meanwhile, and says why. */
  isShown?: boolean
  /** Nobody tries to keep the work after this. */
  isLast?: boolean
}

/**
 * Saves the open work before the student leaves it, as often as the student wants to try. False when the student gives
 * up and leaves without a save, nothing when the student stays.
 */
export async function saveBeforeLeaving(
  save: () => Promise<unknown>,
  manner: SaveManner = {},
): Promise<boolean | undefined> {
  if (!manner.isShown) $vloading.show('作品保存中')
  try {
    await save()
    return true
  } catch {
    $vloading.hide()
    if (loginLayer.open) {
      await signInAgain()
      return await saveBeforeLeaving(save, manner)
    }
    const answer = await answerTo({
      title: '保存失败',
      msg: '请点击确认重新保存作品',
      confirmButtonText: '确认',
      closeVisible: true,
      isUnshift: true,
    })
    if (answer === 'confirm') return await saveBeforeLeaving(save, manner)
    return answer === 'cancel' && (!manner.isLast || (await givesUp())) ? false : undefined
  } finally {
    $vloading.hide()
  }
}
