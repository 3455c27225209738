import { reactive } from 'vue'
import { onEvent } from '#common/click-events'
import { now, parseTime } from '#common/clock'
import { refusalOf } from '#common/http'
import { type Course, type StudySchedule, StudyStatus } from '#common/school/lesson'
import { reminderDelay } from '#common/school/lesson-reminder'
import { $Ajax } from '../api/ajax'
import { type CourseKind, courseKind } from '../course-kind'
import { $EventBus } from '../event-bus'
import { openWorkspace } from '../open-workspace'

const minute = 60_000

const initial = () => ({
  visible: false,
  courseTitle: '',
  /** Course of the lesson that the dialog is about. */
  classInfo: null as Course | null,
})

export const reminder = reactive(initial())

let timer: ReturnType<typeof setTimeout> | undefined
/** Number of the present look; what an older one still has to say doesn't count. */
let looks = 0

/** Reminds the student of the lesson that is about to begin, or looks again when one is. */
export const $attendClassReminder = {
  async startPolling(): Promise<void> {
    clearTimeout(timer)
    const own = ++looks
    try {
      const current = (await $Ajax.GetClassInfo()).study_schedule
      if (own !== looks) return
      if (current.book_time && !current.attend_time) {
        remind(current, 'current')
        return
      }
      const next = (await $Ajax.GetNextStudySchedules()).study_schedule
      if (own === looks) remind(next, 'next')
    } catch (failure) {
      // The service may be back in a minute. A session that has ended is not.
      if (own === looks && refusalOf(failure)?.status !== 401) lookAgain(minute)
    }
  },
  show(): void {
    reminder.visible = true
  },
  hide(): void {
    reminder.visible = false
  },
  kind(): CourseKind {
    return courseKind(reminder.classInfo)
  },
  enterClassroom(): void {
    openWorkspace(this.kind(), { params: null, type: 'startCreating', source: 'home' })
    this.hide()
  },
}

// Nothing of one student may pop up for the next.
$EventBus.on('studentLeft', () => {
  looks++
  clearTimeout(timer)
  Object.assign(reminder, initial())
})

function lookAgain(delay: number): void {
  timer = setTimeout(() => $attendClassReminder.startPolling(), delay)
}

function remind({ book_time, status, course }: Partial<StudySchedule>, slot: 'current' | 'next'): void {
  const delay = book_time ? reminderDelay(book_time, slot) : undefined
  if (delay === undefined) return
  // By then the lesson may have been left or moved.
  if (delay > 0) {
    lookAgain(delay)
    return
  }
  reminder.courseTitle = course?.title ?? ''
  reminder.classInfo = course ?? null
  if (status !== StudyStatus.absentee && status !== StudyStatus.leave) $attendClassReminder.show()
  if (slot === 'current' && parseTime(book_time!) > now()) onEvent('Class_QApp_Open', '1h内有课进入应用上报')
}
