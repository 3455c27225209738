import { now } from '#common/clock'
import { isToCome } from '#common/school/class-time'
import { looksForCancelled, tellOfCancelled } from '../../class-window/cancelled-lesson'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { startTimeOf } from '../connection/lesson'
import type { Room } from './room'

const pause = 60_000

/**
 * Until the lesson begins it can be moved, which the countdown follows, or cancelled: then the student works on outside
 * of it. Hands back what ends the watch.
 */
export function followTimetable(room: Room): () => void {
  const { connection, work } = room.owners
  const isCancelled = looksForCancelled()
  let asks = false
  async function look(): Promise<void> {
    if (asks) return
    if (!room.countDown.left) return clearInterval(looking)
    const { study_schedule: lesson } = (await $Ajax.GetClassInfo({ params: {} }).catch(() => null)) ?? {}
    if (!lesson || !room.countDown.left || connection.hasLeft) return
    const awaited = connection.lesson.id
    if (isCancelled(lesson, awaited)) {
      asks = true
      const mayGo = (await work.ide?.makeRoom().finally(() => (asks = false))) ?? true
      if (!mayGo) return
      await WebRouter.replace({ name: 'scratch' })
      tellOfCancelled()
    } else if (lesson.id === awaited && isToCome(lesson, now())) {
      const start = startTimeOf({ book_time: lesson.book_time! })
      if (start === connection.startTime) return
      connection.startTime = start
      room.countToStart()
    }
  }
  const looking = setInterval(() => void look(), pause)
  return () => clearInterval(looking)
}
