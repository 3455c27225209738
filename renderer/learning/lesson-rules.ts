import { parseTime } from '#common/clock'
import { classIsOpen } from '#common/school/class-time'
import { type StudySchedule, StudyStatus } from '#common/school/lesson'
import type { BoughtSeries, SeriesLesson } from '#common/school/series'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour
/** Lessons further ahead are locked. */
const lockHorizon = 14 * day

/** Also a lesson of a series, which may not be booked yet. */
type Timed = Partial<Pick<SeriesLesson, 'book_time'> & Pick<StudySchedule, 'finish_time'>>

/** Start in milliseconds; not a number when there is none. */
export function bookTime({ book_time }: Timed): number {
  return book_time ? parseTime(book_time) : Number.NaN
}

function secondsToStart(lesson: Timed, now: number): number {
  return Math.trunc((bookTime(lesson) - now) / 1000)
}

export function isLocked(lesson: Timed, now: number): boolean {
  return bookTime(lesson) > now + lockHorizon
}

/** A series opens less than 14 days before its start; one without a start stays closed. */
export function seriesIsOpen(
  { start_time }: Partial<Pick<BoughtSeries, 'start_time'>>,
  now: number,
): boolean {
  return Boolean(start_time) && parseTime(start_time!) < now + lockHorizon
}

export type ListState = 'locked' | 'ahead' | 'inClass' | 'done'

/** In the lesson list a lesson counts as in class from an hour before its start. */
export function listState(lesson: Timed, now: number): ListState {
  const start = bookTime(lesson)
  if (!lesson.book_time || start > now + lockHorizon) return 'locked'
  if (start > now + hour) return 'ahead'
  return start + 4 * hour > now ? 'inClass' : 'done'
}

/** On the map it counts as in class from its start until it is finished, or 4 hours later. */
export function mapState(lesson: Timed, now: number): ListState {
  const start = bookTime(lesson)
  if (!lesson.book_time || start > now + lockHorizon) return 'locked'
  if (lesson.finish_time || start + 4 * hour < now) return 'done'
  return start > now ? 'ahead' : 'inClass'
}

/**
 * Loaded a while ago, on an earlier day, before the current lesson was over or before the next one came within the
 * hour, the lessons no longer tell what comes now.
 */
export function lessonsAreOld(
  { current, next }: { current?: Timed | null; next?: Timed | null },
  loadedAt: number,
  now: number,
): boolean {
  const changes = [current && bookTime(current) + 4 * hour, next && bookTime(next) - hour]
  const isLong = Math.abs(now - loadedAt) >= 10 * minute
  return (
    isLong ||
    !isSameDay(loadedAt, now) ||
    changes.some(change => change && loadedAt < change && change <= now)
  )
}

export function isSameDay(one: number, other: number): boolean {
  return new Date(one).toDateString() === new Date(other).toDateString()
}

/** More than 10 minutes late without having been there. */
export function isTruant(lesson: StudySchedule, now: number): boolean {
  return secondsToStart(lesson, now) < -600 && !lesson.attend_time
}

export function leaveIsOver(lesson: StudySchedule, now: number): boolean {
  return secondsToStart(lesson, now) < 0
}

/** Within an hour of the start a leave costs the lesson. */
export function leaveCostsLesson(lesson: StudySchedule, now: number): boolean {
  return secondsToStart(lesson, now) <= 3600
}

export function cancelLeaveIsOver(lesson: StudySchedule, now: number): boolean {
  return secondsToStart(lesson, now) < 300
}

const attended = ({ status }: StudySchedule) =>
  status === StudyStatus.normal || status === StudyStatus.absentee
const hasPreview = ({ course }: StudySchedule) =>
  Boolean(course.videos?.some(({ type }) => type === 'PREVIEW'))
const hasHomework = (lesson: StudySchedule, now: number) =>
  Boolean(lesson.course.homeworks) &&
  (bookTime(lesson) + hour < now || Boolean(lesson.finish_time)) &&
  attended(lesson)
const hasReport = (lesson: StudySchedule, now: number) =>
  (Boolean(lesson.user_course_report) || bookTime(lesson) + hour < now) &&
  lesson.status === StudyStatus.normal

export const truantText = '距离上课时间已经过了10分钟，您已旷课'
export const cancelLeaveText = '开课前5分钟后，不能取消请假'

export type LessonAction = 'homework' | 'preview' | 'attend' | 'leave' | 'cancelLeave' | 'report' | 'review'

export interface LessonButton {
  action: LessonAction
  label: string
  /** What the student reads at a press while the button is grey. */
  refusal?: string
}

function button(action: LessonAction, label: string, refusal?: string): LessonButton {
  return { action, label, refusal }
}

function reportButton(lesson: StudySchedule): LessonButton {
  return lesson.user_course_report
    ? button('report', '课程报告')
    : button('report', '报告生成中', '课程报告还在生成，过一会儿再来看吧')
}

export interface LeaveFlags {
  canLeaveClass: boolean
  cancelLeaveClass: boolean
}

/** The buttons of a lesson card on the home page, in their order. */
export function cardButtons(lesson: StudySchedule, now: number, flags: LeaveFlags): LessonButton[] {
  const start = bookTime(lesson)
  const truant = isTruant(lesson, now)
  const reviewable = (Boolean(lesson.finish_time) || start + 4 * hour < now) && attended(lesson)
  return [
    hasHomework(lesson, now) && button('homework', '作业'),
    hasPreview(lesson) && start > now && button('preview', '预习'),
    classIsOpen(lesson, now) && (truant ? button('attend', '旷课', truantText) : button('attend', '上课')),
    flags.canLeaveClass && !leaveIsOver(lesson, now) && button('leave', '请假'),
    flags.cancelLeaveClass &&
      button('cancelLeave', '取消请假', cancelLeaveIsOver(lesson, now) ? cancelLeaveText : undefined),
    hasReport(lesson, now) && reportButton(lesson),
    reviewable && button('review', '复习'),
  ].filter(entry => entry !== false)
}

/** What the dialog of a lesson on the map offers, in its order. */
export function mapButtons(lesson: StudySchedule, now: number): LessonButton[] {
  const start = bookTime(lesson)
  const state = mapState(lesson, now)
  return [
    hasPreview(lesson) && start > now && button('preview', '预习'),
    lesson.status !== StudyStatus.leave &&
      (state === 'inClass' || (start > now && start < now + hour)) &&
      button('attend', '上课'),
    hasHomework(lesson, now) && button('homework', '作业'),
    hasReport(lesson, now) && reportButton(lesson),
    state === 'done' && attended(lesson) && button('review', '复习'),
  ].filter(entry => entry !== false)
}

/** The map's dialog names the booked time of a lesson that starts in more than an hour. */
export function showsBookedTime(lesson: Timed, now: number): boolean {
  return bookTime(lesson) > now + hour
}

interface Slots {
  current?: StudySchedule | null
  next?: StudySchedule | null
}

/** While there is a current lesson, the next one can be neither left nor taken back. */
export function leaveFlags(
  slot: 'last' | 'current' | 'next',
  { current, next }: Slots,
  now: number,
): LeaveFlags {
  const lesson = slot === 'current' ? current : slot === 'next' && !current ? next : undefined
  const ahead = slot === 'next' || (lesson ? bookTime(lesson) > now : false)
  return {
    canLeaveClass: lesson?.status === StudyStatus.booked && ahead,
    cancelLeaveClass: lesson?.status === StudyStatus.leave,
  }
}
