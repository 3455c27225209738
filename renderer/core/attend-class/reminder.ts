import { reactive } from 'vue'
import { onEvent } from '#common/click-events'
import { now, parseTime } from '#common/clock'
import type { Course, StudySchedule } from '#common/school/lesson'
import { StudyStatus } from '#common/school/lesson'
import { $Ajax } from '../api/ajax'
import { type CourseKind, courseKind } from '../course-kind'
import { $EventBus } from '../event-bus'
import { openWorkspace } from '../open-workspace'

const minute = 60_000
const longestWait = 48 * 60 * minute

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

/** Reminds the student of the lesson that is about to begin, or sets the timer for the next one. */
export const $attendClassReminder = {
  async startPolling(): Promise<void> {
    clearTimeout(timer)
    const own = ++looks
    try {
      const current = (await $Ajax.GetClassInfo()).study_schedule
      if (own !== looks) return
      if (current.book_time && !current.attend_time) {
        take(current)
        if (current.status !== StudyStatus.absentee && current.status !== StudyStatus.leave) this.show()
        if (parseTime(current.book_time) > now()) onEvent('Class_QApp_Open', '1h内有课进入应用上报')
        return
      }
      const next = (await $Ajax.GetNextStudySchedules()).study_schedule
      if (own !== looks || !next.book_time) return
      take(next)
      const delay = parseTime(next.book_time) - now() - 30 * minute
      if (delay > longestWait) return
      timer = setTimeout(() => this.show(), delay)
    } catch {
      // A reminder that cannot be worked out is left out; the home page shows the lessons all the same.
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

function take({ course }: Partial<StudySchedule>): void {
  reminder.courseTitle = course?.title ?? ''
  reminder.classInfo = course ?? null
}
