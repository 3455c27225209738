import { nextTick } from 'vue'
import { dialogIsOpen } from '#common/ui/takes-keys'
import { loginLayer, signInAgain } from '../shell/entry/sign-in-again'
import { $vloading } from '../shell/services/loading-cover'
import { answerTo } from '../shell/services/message-box'
import { ideFrame } from './ide-frame'
import { givesUp } from './lost-work-question'

interface SaveManner {
  /** The editor covers itself meanwhile, and says why, as long as nothing lies above it. */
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
  if (!manner.isShown || (await editorIsHidden())) $vloading.show('作品保存中')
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

/** Something of the page lies above the editor, and would hide what that says. */
async function editorIsHidden(): Promise<boolean> {
  // The question that has led here goes first.
  await nextTick()
  return dialogIsOpen() || Boolean(ideFrame()?.closest('[inert]'))
}
