import { download } from '#common/download'
import { errorText, log, logFailure } from '../log'
import type { IdeSession } from '../session/session'
import { closeLoadingProject, openLoadingProject } from '../store/modals'
import { namedAfterFile } from './named-after-file'
import { openAsNewWork } from './open-project'
import type { ShowResult } from './save-work'

/** Opens a file of the student's computer as a new work. */
export async function openProjectFile(
  session: IdeSession,
  file: File,
  showResult: ShowResult,
): Promise<void> {
  const { store, vm } = session
  const tags = ['load_project']
  // A reload must not bring back the project that the address names.
  history.replaceState(history.state, '', '.')
  store.dispatch(openLoadingProject())
  const started = Date.now()
  try {
    await namedAfterFile(vm, file, content => openAsNewWork(session, content))
    const cost = Date.now() - started
    log('load_new_project', tags, `load project success; cost time: ${cost}`, { cost })
  } catch (error) {
    console.warn(`The project file cannot be opened: ${errorText(error)}`)
    logFailure('load_project_error', tags, `load project exception; err: ${errorText(error)}`)
    return showResult('载入失败', false)
  } finally {
    store.dispatch(closeLoadingProject())
  }
}

/** Downloads the open project as a file with its name. */
export async function saveProjectFile({ vm, product }: IdeSession, showResult: ShowResult): Promise<void> {
  try {
    const file = await vm.saveProjectSb3()
    log('save_project', ['event'], 'get data success!')
    download(file, `${vm.runtime.getProjectName()}${product.works.fileEnding}`)
  } catch (error) {
    logFailure('save_project', ['event'], `saveProjectSb3 err: ${errorText(error)}`)
    showResult('保存失败', false)
  }
}
