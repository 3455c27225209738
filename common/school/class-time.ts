import { parseTime } from '../clock'
import { type StudySchedule, StudyStatus } from './lesson'

const hour = 60 * 60_000

type Booked = { [Field in 'book_time' | 'finish_time' | 'status']?: StudySchedule[Field] | null }

/** Whether the student still has this lesson, or is in it: one with leave, or one that is over, concerns nobody. */
export function isToCome({ book_time, finish_time, status }: Booked, now: number): boolean {
  if (!book_time || finish_time || status === StudyStatus.leave) return false
  return now < parseTime(book_time) + 4 * hour
}

/** A class can be entered from an hour before the lesson. */
export function classIsOpen(lesson: Booked, now: number): boolean {
  return isToCome(lesson, now) && parseTime(lesson.book_time!) < now + hour
}
