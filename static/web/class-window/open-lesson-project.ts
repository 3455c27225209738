import type { Sample } from '#ide/gui/store/project'
import { $msgBox } from '../shell/services/message-box'
import type { IdeHandle } from './ide-adapter'

/** The page of a class, as far as its lesson's projects need it. */
export interface LessonPage {
  readonly ideGui: IdeHandle | null
  loadProject(address: string, sample?: Sample): Promise<void>
}

/**
 * Opens a project that the teacher has sent. A failure is told, and a press loads it again, as long as it is still
 * wanted.
 * @returns whether it is open
 */
export async function openUntilItIs(load: () => Promise<unknown>, isWanted = () => true): Promise<boolean> {
  while (isWanted()) {
    try {
      await load()
      return true
    } catch {
      await $msgBox.alert({ title: '载入失败', msg: '老师发来的作品没有打开，请点击确定重新载入' })
    }
  }
  return false
}

/** Opens a project of the lesson; what the student has not saved of the open one goes to the student's works. */
export function openLessonProject(
  page: LessonPage,
  address: string,
  sample: Sample,
  isWanted?: () => boolean,
): Promise<boolean> {
  return openUntilItIs(() => replaceProject(page, address, sample), isWanted)
}

/** Opens a project of the school in place of the student's, whose unsaved changes go to the student's works. */
export async function replaceProject(page: LessonPage, address: string, sample?: Sample): Promise<void> {
  const keep = () => page.ideGui?.saveLocalProject().catch(() => {})
  await keep()
  await page.loadProject(address, sample)
  await page.ideGui?.leaveLocalProject()
  await keep()
}
