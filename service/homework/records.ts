import type { CorrectionReport, CourseReport, ReportedWork } from '#common/school/after-class'
import type { Homework } from '#common/school/work'

/** What is to be done after a lesson. */
export interface Task extends Homework {
  id: number
  /** The course whose lessons give it; one without is only reached by its id. */
  course?: number
}

export interface Correction
  extends Omit<CorrectionReport, 'study_schedule' | 'user_homework' | 'update_time'> {
  student: number
  homework_id: number
  sent: number
}

export interface Report extends Pick<CourseReport, 'id' | 'fields' | 'skill_points' | 'remark'> {
  student: number
  lesson: number
  /** The work from class that it shows. */
  work?: number
  sent: number
}

export interface AfterClassTables {
  tasks: Task[]
  corrections: Correction[]
  reports: Report[]
  nextId: number
}

/** What the other areas say about the lesson and the work that a correction or a report names. */
export interface AboutMarked {
  study_schedule?: { course: { title: string }; book_time: string }
  work?: ReportedWork & { create_time?: string }
}
