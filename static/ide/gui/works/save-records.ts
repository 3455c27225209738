import { log } from '../log'
import type { SaveOptions, SaveReply } from '../session/save'
import type { IdeSession } from '../session/session'
import { type SaveRecord, uploadProject } from './upload-project'

/** What the student says of a work when publishing it. */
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

const openId = ({ openWork }: IdeSession) => openWork.current().id

/** A copy; the open work stays what it is. */
export function saveToLibrary(session: IdeSession): Promise<SaveReply> {
  return uploadProject(session, recordOf(session, { operation_guide: null }))
}

/** @param homeworkId makes it the draft of a homework */
export function saveProject(session: IdeSession, homeworkId?: string): Promise<SaveReply> {
  const project: Project = { id: openId(session), operation_guide: null }
  if (homeworkId !== undefined) Object.assign(project, { type: 'HOMEWORK', relation_id: homeworkId })
  return uploadProject(session, recordOf(session, project))
}

export function commitHomework(session: IdeSession, homeworkId: string, guide?: string): Promise<SaveReply> {
  const id = openId(session)
  log('commit_homework', ['event'], `id = ${id}; homeworkId = ${homeworkId}`)
  const project = { id, relation_id: homeworkId, operation_guide: guide }
  return uploadProject(session, recordOf(session, { ...project, type: 'HOMEWORK', status: 'SUBMITTED' }))
}

export function saveForPublish(session: IdeSession, texts: WorkTexts): Promise<SaveReply> {
  return uploadProject(session, recordOf(session, { id: openId(session), ...texts }))
}

/** A save that the host starts: always a new work. */
export function saveProjectToServer(session: IdeSession, options: SaveOptions): Promise<SaveReply> {
  const { relation_id, operation_guide, description, type: wanted } = options
  const type = wanted === 'COURSE_SUBMIT' || wanted === 'HOMEWORK' ? wanted : 'NORMAL'
  log('save_project', ['event'], `sampleId = ${relation_id}; project_type = ${type}`)
  const project: Project = {
    relation_id: relation_id || null,
    description: description || '',
    operation_guide: operation_guide || '',
    type,
  }
  if (options.closedProject) project.name = options.closedProject.name
  return uploadProject(session, recordOf(session, project), options)
}

/** @param texts none: the work keeps those it has */
export function publishProject({ api, store }: IdeSession, id: string | number, texts?: WorkTexts) {
  const { name = null, description = null, operation_guide = null } = texts ?? {}
  const program = { name, description, operation_guide, project_id: id }
  return api.publish({ program, token: store.getState().scratchGui.token })
}
