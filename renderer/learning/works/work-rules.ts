import type { SavedWork } from '#common/school/work'
import type { PublishForm } from '#common/ui/publishing'
import type { CourseKind } from '../../core/course-kind'

/** Handed in: the teacher has it, so it stays as it is. */
export const isHandedIn = ({ type }: Pick<SavedWork, 'type'>) => type !== 'NORMAL'

export interface Opening {
  caption: string
  /** What the student must agree to first. */
  question?: { msg: string; confirmButtonText: string }
  /** Pairs for the class client, written as they are. */
  params: string
}

/**
 * How a work opens in its workspace. Only a work that is neither published nor handed in goes along by its id: a save
 * changes that one, while the others lend name and texts to a new one.
 */
export function openingOf(work: SavedWork, kind: CourseKind): Opening {
  const { id, scratch_url, homework_id } = work
  const copy = `project_url=${scratch_url}&projectId=${scratch_url}&copy_of=${id}`
  if (isHandedIn(work))
    return {
      caption: '查看项目',
      question: {
        msg: '此类作品编辑保存后，会在我的作品中生成一个新的作品文件，请悉知哦~',
        confirmButtonText: '进入查看',
      },
      params: kind === 'python' ? `project_url=${scratch_url}&homework_id=${homework_id ?? ''}` : copy,
    }
  if (!work.program) return { caption: '修改', params: `project_id=${id}&project_url=${scratch_url}` }
  return {
    caption: '修改',
    question: {
      msg: '已发布的作品，修改作品后，会在我的作品中生成一个新的作品文件，请悉知哦~',
      confirmButtonText: '进入修改',
    },
    params: copy,
  }
}

/** What the publish dialog begins with. A homework brings the texts of its task. */
export function publishFormOf({
  name,
  program,
  homework,
  operation_guide,
  description,
}: SavedWork): PublishForm {
  return {
    name: program?.name || name,
    operation_guide: homework?.op_intro ?? operation_guide ?? '',
    description: homework?.description ?? description ?? '',
  }
}
