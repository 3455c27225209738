import { reactive } from 'vue'
import type { StudySchedule } from '#common/school/lesson'
import { reminderDelay } from '#common/school/reminder-delay'
import { loadAnew } from '../keep-on-leaving'
import { WebRouter } from '../router'
import { $Ajax } from '../server-api'

/** The dialog that tells of a lesson about to begin, as its component draws it. */
export const reminder = reactive({ visible: false, courseTitle: '' })

export const $attendClassReminder = {
  show(): void {
    reminder.visible = true
  },
  hide(): void {
    reminder.visible = false
  },
  enterClassroom: loadAnew,

  /** Looks once at the current and the next lesson. */
  async startPolling(): Promise<void> {
    const current = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    const lesson = current?.study_schedule
    if (!lesson) return
    if (lesson.book_time && !lesson.attend_time) {
      remind(lesson, 'current')
      return
    }
    const reply = await $Ajax.GetNextStudySchedules({ params: {} }).catch(console.warn)
    if (reply) remind(reply.study_schedule, 'next')
  },
}

function remind({ book_time, course }: Partial<StudySchedule>, slot: 'current' | 'next'): void {
  const delay = book_time ? reminderDelay(book_time, slot) : undefined
  if (delay === undefined) return
  reminder.courseTitle = course?.title ?? ''
  if (delay > 0 || slot === 'next') setTimeout($attendClassReminder.show, delay)
  // The class page leads into class by itself.
  else if (WebRouter.currentRoute.value.name !== 'scratch') $attendClassReminder.show()
}
