import dayjs from 'dayjs'
import { StudyStatus } from '#common/school/lesson'
import { hour, type Lesson } from './records'

/** A lesson ends by itself 4 hours after its start: whoever was there has attended it, the others were absent. */
export function settle(lessons: Lesson[], now: number): void {
  for (const lesson of lessons) {
    if (lesson.status !== StudyStatus.booked || lesson.start + 4 * hour > now) continue
    lesson.status = lesson.attended ? StudyStatus.normal : StudyStatus.absentee
    if (lesson.attended) lesson.finished ??= lesson.start + 1.5 * hour
  }
}

export interface Timetable {
  last?: Lesson
  current?: Lesson
  next?: Lesson
}

/** The current lesson is today's until it is finished or 4 hours past its start. */
export function timetable(lessons: Lesson[], now: number): Timetable {
  const sorted = lessons.toSorted((a, b) => a.start - b.start)
  const midnight = new Date(now).setHours(24, 0, 0, 0)
  const current = sorted.find(
    lesson => !lesson.finished && lesson.start < midnight && lesson.start + 4 * hour > now,
  )
  const here = current?.start ?? now
  return {
    last: sorted.findLast(lesson => lesson !== current && lesson.start <= here),
    current,
    next: sorted.find(lesson => lesson !== current && lesson.start > here),
  }
}

/** A time as the service writes it, in the zone of its machine: some pages drop the zone and read a local time. */
export function zonedTime(milliseconds: number): string {
  return dayjs(milliseconds).format()
}
