import type { SaveOptions as FileOptions } from '#ide/vm/save-project'
import { prepareStorage } from '#platform/storage/connect'
import { errorText, log, logFailure } from '../log'
import { endAll } from './end-all'
import type { IdeSession } from './session'

/** What a host may say about a save; every field is optional. Spelled so by hosts outside this project, too. */
export interface SaveOptions {
  relation_id?: string | number | null
  operation_guide?: string | null
  description?: string | null
  /**
   * "COURSE_SUBMIT" hands in what was made in class, "HOMEWORK" belongs to a homework, all else makes a new work.
   * Without a type the open work is saved as what it is.
   */
  type?: string | null
  /** Leaves out the files that the asset host holds anyway. */
  noNeedRes?: boolean
  onUploadProgress?(stage: number, value: number): void
  /** A project that is not open takes the open one's place, and becomes a new work, with this id if it has one. */
  closedProject?: { file: Blob; name: string; id?: string; cover?: Blob }
}

/** Spelled so by the service; hosts read it, too. */
export interface SaveReply {
  project: {
    id: number | string
    scratch_url: string
    cover_url: string
    /** In the robot IDE, in place of `scratch_url`. */
    projects_url?: string
  }
  sequence?: number
}

export const exporting = '正在导出作品'

/** Has ready what the first save of a project needs, as soon as the page has nothing else to do. */
export function prepareSave({ vm }: IdeSession): void {
  vm.prepareSave()
  // Tablets cannot tell when that is.
  globalThis.requestIdleCallback?.(() => prepareStorage())
}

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
