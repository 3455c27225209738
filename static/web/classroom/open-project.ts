import type { SavedWork } from '#common/school/work'
import { getRouteParam, getUrlParam } from '../shell/launch-params'
import { $Ajax } from '../shell/server-api'
import { useScratchStore } from '../shell/stores/scratch'
import { WebConfig } from '../shell/web-config'
import type { MainScratchParams, ScratchController } from './runtime/scratch-controller'

const { HOMEWORK, NORMAL } = WebConfig.scratchProjectType
const { DRAFT, SUBMITTED } = WebConfig.scratchProjectStatus

/** How a saved work goes on. A homework that was handed in stays as it is: the student goes on with a work of its own. */
export function paramsOf(project: SavedWork): Partial<MainScratchParams> {
  const { id, type, status, study_schedule_id = null, homework_id = null } = project
  return type === HOMEWORK && status === SUBMITTED
    ? { id: null, type: NORMAL, study_schedule_id: null, relation_id: null, status: DRAFT }
    : { id, type, status, study_schedule_id, relation_id: homework_id }
}

export interface FirstProject {
  address: string
  /** It was handed in: the first save makes another work. */
  isCopy?: boolean
}

/**
 * The project file that the page was opened for: a file, a saved work or a homework. What can't be had gives way to
 * the default project.
 */
export async function projectToOpen(controller: ScratchController): Promise<FirstProject> {
  // Kept for the window, since moving to another class route drops the launch's parameters.
  for (const name of ['source', 'project_url']) {
    const value = getUrlParam(name)
    if (value) sessionStorage.setItem(name, value)
  }
  const file = sessionStorage.getItem('project_url')
  if (file) return { address: file }
  const work = getRouteParam('project_id')
  const homework = getRouteParam('homeworkId')
  try {
    if (work) {
      const { project } = await $Ajax.GetProject({ id: work, params: {} })
      const params = paramsOf(project)
      controller.setMainScrathParams(params)
      return { address: project.scratch_url, isCopy: params.id === null }
    }
    if (homework) {
      const { homework: task } = await $Ajax.GetHomeworks({ id: homework, params: {} })
      controller.setMainScrathParams({ type: HOMEWORK, status: DRAFT, relation_id: homework })
      return { address: task.scratch_url }
    }
  } catch {
    // The student can go on with the default project.
  }
  return { address: useScratchStore().serverConfig.default_project_url }
}
