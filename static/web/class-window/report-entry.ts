import { now, parseTime } from '#common/clock'
import { refusalOf } from '#common/http'
import type { StudySchedule } from '#common/school/lesson'
import { near } from '../shell/enters-class'
import { $Ajax } from '../shell/server-api'

/**
 * The student counts as present once the lesson is near, not hours before.
 * @param read the page's lesson @param awaited the first one: when it is cancelled, nobody has come to the next one yet
 */
export async function reportEntry(
  read: () => Pick<StudySchedule, 'id' | 'book_time'> | null,
  awaited = read()?.id,
): Promise<void> {
  const lesson = read()
  if (lesson && lesson.id !== awaited) return
  const isNear = lesson !== null && parseTime(lesson.book_time) < now() + near
  if (!isNear || !(await isTold(lesson.id))) setTimeout(reportEntry, 5000, read, awaited)
}

/** Whether the service has answered; without an answer the student would count as absent. */
function isTold(study_schedule_id: number): Promise<boolean> {
  return $Ajax.EnterClass({ study_schedule_id }).then(
    () => true,
    // An ended login is no answer: the student signs in again and was here.
    failure => {
      const status = refusalOf(failure)?.status ?? 500
      return status < 500 && status !== 401
    },
  )
}
