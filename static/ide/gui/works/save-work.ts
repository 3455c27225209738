import type { IdeSession } from '../session/session'
import { saveProject, saveToLibrary } from './save-records'

/** Tells the student in a few words how something has ended. */
export type ShowResult = (text: string, success: boolean) => void

/** The save button: the open work, or the draft of the homework that the page was opened for. */
export function saveWork(session: IdeSession, showResult: ShowResult): Promise<void> {
  const { openWork, store, homeworkId } = session
  const { isHomeworkMode } = store.getState().scratchGui.mode
  const work = openWork.current()
  return underCover(session, showResult, async () => {
    const { project } = await saveProject(session, isHomeworkMode ? homeworkId : undefined)
    openWork.adopt(work, project)
  })
}

/** The open work's id stays as it is: later saves still go to that one. */
export function saveCopy(session: IdeSession, showResult: ShowResult): Promise<void> {
  return underCover(session, showResult, () => saveToLibrary(session))
}

async function underCover(
  { layers, handleLoading }: IdeSession,
  showResult: ShowResult,
  save: () => Promise<unknown>,
): Promise<void> {
  if (layers.get().loading) return
  handleLoading(true, '作品保存中')
  const success = await save().then(
    () => true,
    () => false,
  )
  handleLoading(false)
  showResult(success ? '保存成功' : '保存失败', success)
}
