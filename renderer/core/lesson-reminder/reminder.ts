import { reactive } from 'vue'
import { onEvent } from '#common/click-events'
import { now, parseTime } from '#common/clock'
import { refusalOf } from '#common/http'
import { isToCome } from '#common/school/class-time'
import { type Course, type StudySchedule, StudyStatus } from '#common/school/lesson'
import { reminderDelay } from '#common/school/reminder-delay'
import { $Ajax } from '../api/ajax'
import { type CourseKind, courseKind } from '../course-kind'
import { $EventBus } from '../event-bus'
import { openWorkspace } from '../launch/open-workspace'

const minute = 60_000
/** The timetable may have changed after so long. */
const renewal = 10 * minute
/** So long before the start a reminder doesn't stand for the one at half an hour. */
const early = 45 * minute

const initial = () => ({
  visible: false,
  courseTitle: '',
  /** Course of the lesson that the dialog is about. */
  classInfo: null as Course | null,
})

export const reminder = reactive(initial())

/** The lesson that comes next, as the service has last told it. */
let coming: Partial<StudySchedule> = {}
/** The lesson that the student has been reminded of, until it is moved, left or taken back. */
let told = ''
let toldAt = 0
const keyOf = ({ id, book_time, status }: Partial<StudySchedule>) =>
  `${id} ${book_time} ${status === StudyStatus.leave}`

/** Who was told long before is told once more when the time has come. */
function isTold(lesson: Partial<StudySchedule>): boolean {
  if (told !== keyOf(lesson)) return false
  return !isDue(lesson, 'next') || toldAt >= parseTime(lesson.book_time!) - early
}

let timer: ReturnType<typeof setInterval> | undefined
/** When the service has last answered. */
let askedAt = 0
/** Number of the present look; what an older one still has to say doesn't count. */
let looks = 0

/** Reminds the student of the lesson that is about to begin, or later when one is. */
export const $attendClassReminder = {
  async startPolling(): Promise<void> {
    told = ''
    clearInterval(timer)
    // By the clock: a computer that sleeps holds up a longer timer.
    timer = setInterval(() => {
      // By then the lesson may have been left or moved, or another one booked.
      const isNew = isDue(coming, 'next') && !isTold(coming)
      if (isNew || Math.abs(now() - askedAt) >= renewal) void look()
    }, minute)
    await look(true)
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
  clearInterval(timer)
  coming = {}
  Object.assign(reminder, initial())
})

type Slot = 'current' | 'next'

const isDue = ({ book_time }: Partial<StudySchedule>, slot: Slot) =>
  Boolean(book_time) && reminderDelay(book_time!, slot) === 0

/** @param atOnce the student is told already within the hour before the current lesson */
async function look(atOnce = false): Promise<void> {
  const own = ++looks
  try {
    const current = (await $Ajax.GetClassInfo()).study_schedule
    if (own !== looks) return
    // Who has looked into class before the start may have left again.
    const { book_time, attend_time } = current
    const isCurrent = Boolean(book_time && (!attend_time || parseTime(book_time) > now()))
    coming = isCurrent ? current : (await $Ajax.GetNextStudySchedules()).study_schedule
    if (own !== looks) return
    askedAt = now()
    // The way into class leads to the lesson that the student is in: the next one has to wait until that is over.
    if (!isCurrent && isToCome(current, now())) $attendClassReminder.hide()
    else remind(coming, isCurrent && atOnce ? 'current' : 'next')
  } catch (failure) {
    // The service may be back in a minute. A session that has ended is not.
    if (own !== looks) return
    if (refusalOf(failure)?.status === 401) clearInterval(timer)
    else askedAt = 0
  }
}

function remind(lesson: Partial<StudySchedule>, slot: Slot): void {
  const { book_time, status, course } = lesson
  const key = keyOf(lesson)
  const isOff = status === StudyStatus.absentee || !isToCome(lesson, now())
  // It was meant for a lesson that has been moved or left, or for another day.
  if (told !== key || isOff || !isDue(lesson, 'current')) {
    $attendClassReminder.hide()
    told = ''
  }
  if (isTold(lesson) || !isDue(lesson, slot)) return
  told = key
  toldAt = now()
  reminder.courseTitle = course?.title ?? ''
  reminder.classInfo = course ?? null
  if (!isOff) $attendClassReminder.show()
  if (slot === 'current' && parseTime(book_time!) > now()) onEvent('Class_QApp_Open', '1h内有课进入应用上报')
}
