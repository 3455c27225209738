/** What the school says of homework and lessons afterwards. Spelled so by the service. */

import type { Course } from './lesson'
import type { Student } from './student'

/** How a homework was marked, as the lesson's record names it. */
export interface HomeworkCorrection {
  id: number
  /** The work that it marks. */
  project_id: number
  /** Empty when the homework has to be done again. */
  status?: string | number | boolean | null
  /** "SSS", "A", "B", "C" or another grade. */
  level?: string
}

/** The lesson that a correction or a report is about. */
interface LessonFacts {
  course: Pick<Course, 'title' | 'type' | 'classification'>
  book_time: string
}

/** How a homework was marked, in full. */
export interface CorrectionReport extends HomeworkCorrection {
  study_schedule?: LessonFacts
  user_homework?: { name?: string; create_time?: string }
  /** In percent. */
  homework_completion_degree?: number
  /** Stars that the homework has earned. */
  integrals?: number
  /** When it was sent. */
  update_time?: string
  /** The teacher's comment: markup. */
  remark?: string
}

/** What the teacher has ticked about the student's behaviour. */
export interface Observation {
  name: string
  tags?: string[] | null
}

export interface KnowledgePoint {
  name: string
  type: string
  score?: number
  remark?: string
}

/** A work from class, as a report shows it. */
export interface ReportedWork {
  id: number
  name: string
  cover_url?: string
  scratch_url: string
  /** The student's spoken note. */
  audio_url?: string
  operation_guide?: string | null
}

/** What the teacher tells student and parents after a lesson. */
export interface CourseReport {
  id: number
  study_schedule: LessonFacts & { user?: Student }
  update_time?: string
  project?: ReportedWork | null
  fields?: Observation[] | null
  skill_points?: KnowledgePoint[] | null
  /** The teacher's comment: markup. */
  remark?: string
}
