import type { ProjectDocument } from '#ide/vm/file/document'
import type { ProjectInput } from '#ide/vm/file/open-file'
import { emptyProject } from '../assets/default-project'
import { log, logFailure } from '../log'
import { openAndHandOver } from '../mirror/another-project'
import { hostPage } from '../page'
import type { WorkEntry } from '../server/ide-api'
import type { IdeSession } from '../session/session'
import { setSample } from '../store/project'
import type { ShowResult } from './save-work'
import type { Ask } from './use-question'

const failed = '载入失败'

/** Asked before another project takes the open one's place. */
export const replaceQuestion = '确认替换当前项目吗？'

/** Opens another project for the student. Where the host keeps unsaved work, it first makes room. */
export async function inItsPlace({ handleLoading }: IdeSession, open: () => Promise<void>): Promise<void> {
  if (!hostPage.tavoIdeReplaces) return open()
  handleLoading(true, '正在载入作品')
  let covers = true
  // Once: while the host puts the project before away, the student may save this one, under another cover.
  const uncover = () => {
    if (covers) handleLoading(false)
    covers = false
  }
  await hostPage.tavoIdeReplaces(() => open().finally(uncover)).finally(uncover)
}

/** As what a work of the works center is saved again: one from class or of a homework becomes a new work. */
export const savedAs = ({ id, type }: WorkEntry) => (type === 'NORMAL' ? id : null)

export async function openChosenWork(
  { loadNewProject, edits }: IdeSession,
  work: WorkEntry,
  showResult: ShowResult,
): Promise<void> {
  const sample = { description: work.description ?? '', operation_guide: work.operation_guide ?? '' }
  await loadNewProject(work.scratch_url, sample, String(savedAs(work) ?? '')).then(
    () => edits.takeName(work.name),
    () => showResult(failed, false),
  )
}

export function newProject(session: IdeSession, showResult: ShowResult): Promise<void> {
  return openBuiltIn(session, emptyProject, '新建作品中', showResult)
}

/** Opens a project that the IDE carries in itself, as a new work. */
export async function openBuiltIn(
  session: IdeSession,
  project: ProjectDocument,
  loadingText: string,
  showResult: ShowResult,
): Promise<void> {
  session.handleLoading(true, loadingText)
  await openAsNewWork(session, project).catch(() => showResult(failed, false))
  session.handleLoading(false)
}

/** The open work stays when the project cannot be opened. */
export async function openAsNewWork(
  { vm, store, openWork }: IdeSession,
  project: ProjectInput,
): Promise<void> {
  // Before the VM reads the project: cloud variables belong to a work.
  const putBack = openWork.change('')
  try {
    await openAndHandOver(vm, vm.loadProject(project))
  } catch (error) {
    putBack()
    throw error
  }
  store.dispatch(setSample(null))
}

export function askToReset(session: IdeSession, ask: Ask, showResult: ShowResult): void {
  session.stopAll()
  const message = '确认还原到项目初始状态？'
  ask({ message, danger: true, onConfirm: () => void resetProject(session, showResult) })
}

/** The project as it was last loaded: after a reload of the page that is what was kept, be it saved or not. */
export async function resetProject(
  { vm, edits, handleLoading }: IdeSession,
  showResult: ShowResult,
): Promise<void> {
  const started = Date.now()
  handleLoading(true, '项目重置中')
  try {
    await openAndHandOver(vm, edits.reset())
    const cost = Date.now() - started
    log('reset_project', ['event'], `reset success; cost time: ${cost}`, { cost })
  } catch {
    const cost = Date.now() - started
    logFailure('reset_project', ['event'], `reset exception; cost time: ${cost}`, { cost })
    showResult(failed, false)
  }
  handleLoading(false)
}
