import type { SaveOptions as FileOptions } from '#ide/vm/save-project'
import { errorText, log, logFailure } from '../log'
import { endAll } from './end-all'
import type { IdeSession } from './session'

export const exporting = '正在导出作品'

export interface ProjectDataOptions extends FileOptions {
  /** The file also gets what open dialogs hold for the project, which itself stays without. */
  withHeld?: boolean
}

/** The project file. */
export async function getProjectData({ vm, edits }: IdeSession, options?: ProjectDataOptions): Promise<Blob> {
  try {
    const file = await vm.saveProjectSb3(
      options?.withHeld ? { ...options, additions: await edits.additions() } : options,
    )
    log('get_project_data', ['get_project_data'], 'get project data success! ')
    return file
  } catch (error) {
    logFailure('get_project_data', ['get_project_data'], `get project data exception: ${errorText(error)}`)
    throw error
  }
}

/** An export that asked for notice shows on the loading layer; whoever started it hides the layer again. */
export function showExports({ vm, layers }: IdeSession): () => void {
  return endAll([
    vm.on('PROJECT_START_SAVE', () => layers.handleLoading(true, exporting)),
    vm.on('PROJECT_SAVE_FINISHED', () => layers.set({ loadingMsg: '正在上传作品' })),
  ])
}
