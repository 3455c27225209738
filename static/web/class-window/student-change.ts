import { watch } from 'vue'
import { loginLayer } from '../shell/entry/sign-in-again'
import { agrees } from '../shell/services/message-box'
import { type OpenWork, staysHere } from './close-question'
import type { IdeHandle } from './ide-adapter'
import { saveBeforeLeaving } from './save-before-leaving'
import { arrives, saveRest } from './sent-work'

/** The student makes room for another. Answers whether the window may close; what is unsaved is saved before. */
export async function studentMayChange(ide: IdeHandle | null, inClass: boolean): Promise<boolean> {
  if (!ide) return true
  const { sending } = ide
  // A homework may be on its way as it was saved before.
  if (!inClass && !ide.openProject.unsaved && (await arrives(sending, ide))) return true
  return workMayGo({
    coversSaving: ide.coversSaving,
    async saveProjectOnProgress() {
      await sending
      // What is open may be the teacher's.
      await ide.showOriginal()
      await saveRest(sending, ide, () => ide.saveProjectOnProgress())
    },
    saveLocalProject: ide.saveLocalProject,
    clearLocalProject: ide.clearLocalProject,
  })
}

/** The same, for work that is not safe yet. */
export async function workMayGo(work: OpenWork): Promise<boolean> {
  let endWatch = () => {}
  // Without a login nobody is there who could answer or save: the work waits here for its student.
  const loginEnds = new Promise<false>(done => {
    endWatch = watch(
      () => loginLayer.open,
      open => open && done(false),
      { immediate: true },
    )
  })
  const saved = await Promise.race([loginEnds, saveIfWanted(work)]).finally(endWatch)
  if (saved === undefined) return false
  if (!saved) return staysHere(work)
  await work.clearLocalProject().catch(() => {})
  return true
}

/** As `saveBeforeLeaving` does: nothing when the student stays. */
async function saveIfWanted(work: OpenWork): Promise<boolean | undefined> {
  const saves = await agrees({
    title: '切换账号',
    msg: '这里要换一个账号登录了。\n要保存现在的作品，然后切换账号吗？',
    confirmButtonText: '保存并切换',
    isUnshift: true,
  })
  if (saves) return saveBeforeLeaving(work.saveProjectOnProgress, { isShown: work.coversSaving })
}
