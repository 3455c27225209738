import { loginLayer } from '../shell/entry/sign-in-again'
import { answerTo } from '../shell/services/message-box'
import type { IdeHandle } from './runtime/ide-adapter'
import { saveWork } from './runtime/save-work'

/** Somebody else signs in by a link. Answers whether the window may close; what is unsaved is saved before. */
export async function studentMayChange(ide: IdeHandle | null, inClass: boolean): Promise<boolean> {
  if (!ide || !(inClass || ide.openProject.unsaved)) return true
  if (loginLayer.open) {
    // Nobody is signed in whom the question could reach: the work waits here for its student.
    await ide.saveLocalProject().catch(() => {})
    return true
  }
  const answer = await answerTo({
    title: '切换账号',
    msg: '有一个链接要在这里登录别的账号。\n要保存现在的作品，然后切换账号吗？',
    confirmButtonText: '保存并切换',
    isUnshift: true,
  })
  const save = async () => {
    // What is open may be the teacher's.
    await ide.showOriginal()
    await ide.saveProjectOnProgress()
  }
  const saved = answer === 'confirm' ? await saveWork(save) : undefined
  if (saved === undefined) return false
  await (saved ? ide.clearLocalProject() : ide.saveLocalProject()).catch(() => {})
  return true
}
