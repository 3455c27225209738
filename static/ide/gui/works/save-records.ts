import type { SaveRecord } from '#common/school/work'
import { log } from '../log'
import type { IdeSession } from '../session/session'
import { keepUnseen } from './new-id'
import { accepted } from './refusal'
import type { SaveOptions, SaveReply } from './save-options'
import { sends } from './sending'
import { uploadProject } from './upload-project'

/** What the student says of a work when publishing it. Spelled so by the service. */
export interface WorkTexts {
  name: string
  description: string
  operation_guide: string
}

type Project = Partial<SaveRecord['project']>

/** A record for the open project: an ordinary new work, but for what `project` says. */
function recordOf({ vm, store }: IdeSession, project: Project): SaveRecord {
  return {
    project: {
      name: vm.runtime.getProjectName(),
      id: null,
      relation_id: null,
      type: 'NORMAL',
      status: 'DRAFT',
      ...project,
    },
    token: store.getState().scratchGui.token,
    op_type: project.id ? 2 : 1,
  }
}

/** Saves the open project as the work that it is, or as a new one. */
function saveOpenWork(session: IdeSession, project: Project, options?: SaveOptions): Promise<SaveReply> {
  const work = session.openWork.current()
  return uploadProject(session, recordOf(session, { id: work.id, ...project }), { ...options, work })
}

/** A copy; the open work stays what it is. */
export function saveToLibrary(session: IdeSession): Promise<SaveReply> {
  return uploadProject(session, recordOf(session, { operation_guide: null }))
}

/** @param homeworkId makes it the draft of a homework */
export function saveProject(
  session: IdeSession,
  homeworkId?: string,
  { relation_id, operation_guide, description, ...options }: SaveOptions = {},
): Promise<SaveReply> {
  // Texts that the host does not name stay as the work has them.
  const project: Project = { operation_guide: operation_guide || null }
  if (description) project.description = description
  if (relation_id) project.relation_id = relation_id
  if (homeworkId !== undefined) Object.assign(project, { type: 'HOMEWORK', relation_id: homeworkId })
  return saveOpenWork(session, project, options)
}

export function commitHomework(session: IdeSession, homeworkId: string, guide?: string): Promise<SaveReply> {
  log('commit_homework', ['event'], `id = ${session.openWork.current().id}; homeworkId = ${homeworkId}`)
  const project = { relation_id: homeworkId, operation_guide: guide }
  return saveOpenWork(session, { ...project, type: 'HOMEWORK', status: 'SUBMITTED' })
}

export function saveForPublish(session: IdeSession, texts: WorkTexts): Promise<SaveReply> {
  return saveOpenWork(session, texts)
}

/** A save that the host starts. With a type it makes a new work, without one it saves the open work as the student does. */
export function saveProjectToServer(session: IdeSession, options: SaveOptions): Promise<SaveReply> {
  const { relation_id, operation_guide, description, type: wanted } = options
  const type = wanted === 'COURSE_SUBMIT' || wanted === 'HOMEWORK' ? wanted : 'NORMAL'
  log('save_project', ['event'], `sampleId = ${relation_id}; project_type = ${type}`)
  if (!wanted && !options.closedProject) {
    const { isHomeworkMode } = session.store.getState().scratchGui.mode
    return saveProject(session, isHomeworkMode ? session.homeworkId : undefined, options)
  }
  const project: Project = {
    relation_id: relation_id || null,
    description: description || '',
    operation_guide: operation_guide || '',
    type,
  }
  if (options.closedProject) {
    const { name, id } = options.closedProject
    Object.assign(project, { name, id: id ? keepUnseen(id) : null })
  }
  return uploadProject(session, recordOf(session, project), options)
}

/** @param texts none: the work keeps those it has */
export async function publishProject({ api, store }: IdeSession, id: string | number, texts?: WorkTexts) {
  const { name = null, description = null, operation_guide = null } = texts ?? {}
  const program = { name, description, operation_guide, project_id: id }
  return accepted(await sends(api.publish({ program, token: store.getState().scratchGui.token })))
}
