import dayjs from 'dayjs'
import { StudyStatus } from '#common/school/lesson'
import { hour, type Lesson, minute } from './records'

/** Milliseconds from its start until a lesson ends by itself. */
const lasts = ({ walkIn }: Lesson) => (walkIn ? 1 : 4) * hour

/** A lesson that ends by itself has been attended by whoever was there; the others were absent. */
export function settle(lessons: Lesson[], now: number): void {
  for (const lesson of lessons) {
    if (lesson.status !== StudyStatus.booked || lesson.start + lasts(lesson) > now) continue
    lesson.status = lesson.attended ? StudyStatus.normal : StudyStatus.absentee
    if (lesson.attended) lesson.finished ??= lesson.start + Math.min(1.5 * hour, lasts(lesson))
  }
}

/** Who has not come to a walk-in lesson by then may do something else. */
export function isGivenUp({ attended, start, walkIn }: Lesson, now: number): boolean {
  return Boolean(walkIn) && !attended && start + 10 * minute <= now
}

export interface Timetable {
  last?: Lesson
  current?: Lesson
  next?: Lesson
}

/** The current lesson is today's until it is finished or ends by itself. A walk-in lesson comes before the others. */
export function timetable(lessons: Lesson[], now: number): Timetable {
  const sorted = lessons.toSorted((a, b) => a.start - b.start)
  const midnight = new Date(now).setHours(24, 0, 0, 0)
  const open = sorted.filter(
    lesson => !lesson.finished && lesson.start < midnight && lesson.start + lasts(lesson) > now,
  )
  const current = open.find(({ walkIn }) => walkIn) ?? open[0]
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
