import { parseTime } from '#common/clock'
import { classIsOpen } from '#common/school/class-time'
import type { StudySchedule } from '#common/school/lesson'
import { type ClassRoute, routeOf } from './course-redirect'

type Lesson = Pick<StudySchedule, 'book_time' | 'course'> &
  Partial<Pick<StudySchedule, 'finish_time' | 'status'>>

/** Milliseconds before its start from which a lesson takes the place of whatever the student has opened. */
export const near = 120_000

export function takesOver(lesson: Lesson, now: number): boolean {
  return classIsOpen(lesson, now) && parseTime(lesson.book_time) < now + near
}

export interface Arrival {
  lesson: Lesson | null
  now: number
  /** The page was opened for a homework. */
  homework: boolean
  page: ClassRoute
  /** It is the school's web site. */
  online: boolean
}

/**
 * When a page enters the lesson's class: as soon as that is open, if there is no other page for this kind of
 * course. Who does a homework is left alone until the lesson takes over.
 */
export function entersClass({ lesson, now, homework, page, online }: Arrival): boolean {
  if (!lesson || (routeOf(lesson.course, online) ?? page) !== page) return false
  return homework ? takesOver(lesson, now) : classIsOpen(lesson, now)
}
