import type { SavedWork, SaveRecord } from '#common/school/work'
import { unnamed } from './project-name'

/** The ways in which a project reaches the service: kept, handed in as a task of the lesson or as homework. */
export type WorkKind = 'work' | 'course' | 'homework'

export interface WorkState {
  title: string
  /** The stored work that this one goes on with. */
  projectId: string
  homeworkId: string
  /** The stored work is more than a draft. */
  handedIn: boolean
  /** The lesson's task that came last. */
  courseId: string
}

interface Way {
  type(state: WorkState): SavedWork['type']
  status(state: WorkState): SavedWork['status']
  relation: 'homeworkId' | 'courseId'
  updates: boolean
  log: string
  done: string
  /** The service gives no leave to upload. */
  refused: string
  failed: string
}

export const ways: Record<WorkKind, Way> = {
  work: {
    type: ({ homeworkId }) => (homeworkId ? 'HOMEWORK' : 'NORMAL'),
    // What was handed in stays handed in.
    status: ({ homeworkId, handedIn }) => (homeworkId && handedIn ? 'SUBMITTED' : 'DRAFT'),
    relation: 'homeworkId',
    updates: true,
    log: 'pythonSaveWorks',
    done: '保存成功',
    refused: '保存失败',
    failed: '保存失败',
  },
  course: {
    type: () => 'COURSE_SUBMIT',
    status: () => 'SUBMITTED',
    relation: 'courseId',
    updates: false,
    log: 'pythonSaveWorksCourse',
    done: '上传成功',
    refused: '上传失败',
    failed: '上传失败',
  },
  homework: {
    type: () => 'HOMEWORK',
    status: () => 'SUBMITTED',
    relation: 'homeworkId',
    updates: true,
    log: 'pythonSaveHomeWorks',
    done: '提交家庭作业成功',
    refused: '提交失败',
    failed: '提交家庭作业失败',
  },
}

/** What the service is told of a finished upload. */
export function workRecord(
  kind: WorkKind,
  state: WorkState,
  projects_url: string,
  token: string,
): SaveRecord {
  const { type, status, relation, updates } = ways[kind]
  const id = (updates && state.projectId) || null
  return {
    project: {
      name: encodeURI(`${state.title || unnamed}.csp`),
      id,
      relation_id: state[relation] || null,
      operation_guide: '',
      type: type(state),
      status: status(state),
    },
    token,
    op_type: id ? 2 : 1,
    projects_url,
    project_subordinate: 1,
  }
}
