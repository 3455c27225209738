import type { StudySchedule } from './lesson'
import type { Student } from './student'

/** The current lesson with those who attend it. Spelled so by the service. */
export interface ClassInfo {
  /** Empty while no lesson is near. */
  study_schedule: StudySchedule | Partial<StudySchedule>
  users?: Student[] | null
  room_id?: number
}
