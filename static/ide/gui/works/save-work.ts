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
    const { id } = work
    const { project } = await saveProject(session, isHomeworkMode ? homeworkId : undefined)
    openWork.adopt(work, project)
    // The one that was opened was saved elsewhere since, or deleted.
    return id && id !== String(project.id) ? '保存成功，这次存成了一个新作品' : undefined
  })
}

/** The open work's id stays as it is: later saves still go to that one. */
export function saveCopy(session: IdeSession, showResult: ShowResult): Promise<void> {
  return underCover(session, showResult, async () => void (await saveToLibrary(session)))
}

async function underCover(
  { layers, handleLoading }: IdeSession,
  showResult: ShowResult,
  /** Answers what else there is to say than that it has gone well. */
  save: () => Promise<string | undefined>,
): Promise<void> {
  if (layers.get().loading) return
  handleLoading(true, '作品保存中')
  const told = await save().then(
    text => text ?? '保存成功',
    () => undefined,
  )
  handleLoading(false)
  showResult(told ?? '保存失败', told !== undefined)
}
