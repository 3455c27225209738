import { parseTime } from '#common/clock'
import type { HomeworkCorrection } from '#common/school/after-class'
import type { CourseHomework, StudySchedule } from '#common/school/lesson'
import type { SavedWork } from '#common/school/work'
import { courseKind } from '../../core/course-kind'

/** What a card of the homework dialog shows. */
export interface HomeworkCard {
  homework: CourseHomework
  /** What the student has saved for it last. */
  work: SavedWork | undefined
  correction: HomeworkCorrection | undefined
  badge: 'lock' | 'new' | 'marking' | undefined
  draft: boolean
  level: string
  buttons: HomeworkButton[]
}

export interface HomeworkButton {
  action: 'marking' | 'result' | 'do' | 'continue' | 'redo' | 'view'
  label: string
  disabled?: boolean
  blue?: boolean
}

/** Of several saves at the same moment the first one counts. */
function latestWork({ user_homeworks }: StudySchedule, homework: CourseHomework): SavedWork | undefined {
  const time = ({ create_time }: SavedWork) => (create_time ? parseTime(create_time) : 0)
  return (user_homeworks ?? [])
    .filter(({ homework_id }) => homework_id === homework.id)
    .reduce<SavedWork | undefined>(
      (latest, work) => (latest && time(latest) >= time(work) ? latest : work),
      undefined,
    )
}

const counted = ['DRAFT', 'FINISHED', 'FAILD', 'SUBMITTED']

/** Place of the homework that the student has worked on last; -1 when there is none. */
function unlockIndex({ user_homeworks, course }: StudySchedule): number {
  const last = user_homeworks?.findLast(({ status }) => counted.includes(status))
  return course.homeworks?.findIndex(({ id }) => id === last?.homework_id) ?? -1
}

export function homeworkCards(lesson: StudySchedule): HomeworkCard[] {
  const unlocked = unlockIndex(lesson)
  const isPython = courseKind(lesson.course) === 'python'
  return (lesson.course.homeworks ?? []).map((homework, index) => {
    const work = latestWork(lesson, homework)
    const correction =
      work && lesson.user_homework_corrections?.findLast(({ project_id }) => project_id === work.id)
    const locked = index >= unlocked + 2
    const draft = work?.status === 'DRAFT' && !correction
    const marking = Boolean(work) && !draft && !correction
    const level = correction?.level ?? ''
    const buttons: (HomeworkButton | false)[] = [
      marking && !isPython && { action: 'marking', label: '批改中', disabled: true },
      Boolean(correction) && { action: 'result', label: '作业批改结果' },
      !work && { action: 'do', label: '做作业', disabled: locked },
      (draft || (marking && isPython)) && { action: 'continue', label: '继续做作业', blue: true },
      Boolean(level) && { action: 'redo', label: '重做作业', blue: true },
      Boolean(level) && { action: 'view', label: '查看项目' },
    ]
    return {
      homework,
      work,
      correction,
      badge: locked ? 'lock' : !work ? 'new' : marking ? 'marking' : undefined,
      draft,
      level,
      buttons: buttons.filter(button => button !== false),
    }
  })
}

/** What the class window is opened with to do a homework. */
export function homeworkParams(
  lesson: StudySchedule,
  { homework, work }: Pick<HomeworkCard, 'homework' | 'work'>,
  redo: boolean,
): string {
  const isPython = courseKind(lesson.course) === 'python'
  // A Python redo starts from the last saved project, the others from the homework's own unless a draft is open.
  const saved = work?.status === 'DRAFT' || isPython ? work : undefined
  const keeps = isPython ? !redo : true
  const project = saved?.scratch_url ?? homework.scratch_url ?? ''
  return [
    `homeworkId=${homework.id}`,
    `study_schedule_id=${lesson.id}`,
    ...(saved && keeps ? [`project_id=${saved.id}`] : []),
    `projectId=${project}`,
    `project_url=${project}`,
  ].join('&')
}
