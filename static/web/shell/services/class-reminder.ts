import { reactive } from 'vue'
import { now, parseTime } from '#common/clock'
import { WebRouter } from '../router'
import { $Ajax } from '../server-api'

const before = 30 * 60_000
/** A lesson further away gets its reminder from a later check. */
const horizon = 48 * 3_600_000

/** The dialog that tells of a lesson about to begin, as its component draws it. */
export const reminder = reactive({ visible: false, courseTitle: '' })

export const $attendClassReminder = {
  show(): void {
    reminder.visible = true
  },
  hide(): void {
    reminder.visible = false
  },
  enterClassroom: (): void => location.reload(),

  /** Looks once at the current and the next lesson. */
  async startPolling(): Promise<void> {
    const current = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    const lesson = current?.study_schedule
    if (!lesson) return
    if (lesson.book_time && !lesson.attend_time) {
      reminder.courseTitle = lesson.course?.title ?? ''
      if (WebRouter.currentRoute.value.name !== 'scratch') $attendClassReminder.show()
      return
    }
    const reply = await $Ajax.GetNextStudySchedules({ params: {} }).catch(console.warn)
    const next = reply?.study_schedule
    if (!next?.book_time) return
    reminder.courseTitle = next.course?.title ?? ''
    const delay = parseTime(next.book_time) - now() - before
    if (delay <= horizon) setTimeout($attendClassReminder.show, Math.max(delay, 0))
  },
}
