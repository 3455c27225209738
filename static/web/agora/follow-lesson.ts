import { now } from '#common/clock'
import { isToCome } from '#common/school/class-time'
import { looksForCancelled, tellOfCancelled } from '../class-window/cancelled-lesson'
import { WebRouter } from '../shell/router'
import { $Ajax } from '../shell/server-api'
import type { AgoraClass } from './agora-class'
import { startTimeOf } from './course-info'

const pause = 60_000

/**
 * Until the lesson begins it can be moved, which the countdown follows, or cancelled: then the student works on outside
 * of it. Hands back what ends the watch.
 */
export function followLesson(agora: AgoraClass): () => void {
  const isCancelled = looksForCancelled()
  async function look(): Promise<void> {
    const { timer } = agora.widgets
    if (!timer || timer.hide) return clearInterval(looking)
    const { study_schedule: lesson } = (await $Ajax.GetClassInfo({ params: {} }).catch(() => null)) ?? {}
    if (!lesson || timer.hide || agora.has_left) return
    const { course_info } = agora
    const awaited = course_info.study_schedule_id
    if (isCancelled(lesson, awaited)) {
      await agora.ide?.saveLocalProject().catch(() => {})
      await WebRouter.replace({ name: 'scratch' })
      tellOfCancelled()
    } else if (lesson.id === awaited && isToCome(lesson, now()))
      agora.start_time = startTimeOf({ book_time: lesson.book_time! })
  }
  const looking = setInterval(() => void look(), pause)
  return () => clearInterval(looking)
}
