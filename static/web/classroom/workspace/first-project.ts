import { retried } from '#common/retried'
import type { SavedWork } from '#common/school/work'
import { getLaunchParam, getUrlParam } from '../../shell/launch-params'
import { $Ajax } from '../../shell/server-api'
import { $msgBox } from '../../shell/services/message-box'
import { WebConfig } from '../../shell/web-config'
import type { Work } from './work'

const { HOMEWORK, NORMAL } = WebConfig.scratchProjectType
const { DRAFT, SUBMITTED } = WebConfig.scratchProjectStatus

/** The work in the IDE, as the service files it. Spelled so by the service. */
export interface MainScratchParams {
  name: string
  id: number | null
  relation_id: number | string | null
  study_schedule_id?: number | null
  operation_guide: string | null
  type: string
  status: string
  offline_class_id: number | null
  description: string
}

export const newWork = (): MainScratchParams => ({
  name: '',
  id: null,
  relation_id: null,
  operation_guide: null,
  type: NORMAL,
  status: DRAFT,
  offline_class_id: null,
  description: '',
})

/** How a saved work goes on. A homework that was handed in stays as it is: the student goes on with a work of its own. */
export function paramsOf(project: SavedWork): Partial<MainScratchParams> {
  const { id, type, status, study_schedule_id = null, homework_id = null } = project
  return type === HOMEWORK && status === SUBMITTED
    ? { id: null, type: NORMAL, study_schedule_id: null, relation_id: null, status: DRAFT }
    : { id, type, status, study_schedule_id, relation_id: homework_id }
}

export interface FirstProject {
  address: string
  /** The stored work that the file is. Without one the first save makes a new work. */
  work?: string
}

/**
 * The project file that the page was opened for: a file, a saved work or a homework. What can't be had gives way to
 * the default project, as a new work.
 */
export async function projectToOpen(page: Work): Promise<FirstProject> {
  const work = getLaunchParam('project_id')
  const homework = getLaunchParam('homeworkId')
  const file = launchedFile(Boolean(work || homework))
  const defaultProject = page.above.connection.config.default_project_url
  if (file) return { address: (work && (await newestFile(work))) || file, work }
  try {
    if (work) {
      const { project } = await retried(() => $Ajax.GetProject({ id: work, params: {} }))
      if (!project.scratch_url) throw new Error('the work has no file')
      const params = paramsOf(project)
      page.setMainScratchParams(params)
      return { address: project.scratch_url, work: params.id ? String(params.id) : '' }
    }
    if (homework) {
      const { homework: task } = await retried(() => $Ajax.GetHomeworks({ id: homework, params: {} }))
      page.setMainScratchParams({ type: HOMEWORK, status: DRAFT, relation_id: homework })
      return { address: task.scratch_url || defaultProject }
    }
  } catch {
    page.missesHomework = homework !== undefined
    const msg = '作品没有载入成功，现在打开的是一个新作品。\n原来的作品还在，稍后再打开试试吧。'
    void $msgBox.alert({ title: '提示', msg })
  }
  return { address: defaultProject }
}

/** So many milliseconds the student waits for it: a connection that has died has been tried anew by then. */
const newestLimit = 15_000

/** Each save makes another file, and the list that the page was opened from may be older. */
function newestFile(id: string): Promise<string | undefined> {
  const record = $Ajax.GetProject({ id, params: {} })
  const late = new Promise<undefined>(done => setTimeout(done, newestLimit))
  return Promise.race([record.then(({ project }) => project.scratch_url).catch(() => undefined), late])
}

/**
 * The file that the launch has named. It is kept for the window, since moving to another class route drops the launch's
 * parameters; a launch for something else ends that.
 */
function launchedFile(namesOther: boolean): string | null {
  for (const name of ['source', 'project_url']) {
    const value = getUrlParam(name)
    if (value) sessionStorage.setItem(name, value)
    else if (namesOther) sessionStorage.removeItem(name)
  }
  return sessionStorage.getItem('project_url')
}
