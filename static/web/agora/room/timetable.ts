import { now } from '#common/clock'
import { classIsOpen, isToCome } from '#common/school/class-time'
import { looksForCancelled, tellOfCancelled } from '../../class-window/cancelled-lesson'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { startTimeOf } from '../connection/lesson'
import type { Room } from './room'

const pause = 60_000

/**
 * Until the lesson begins it can be moved, which the countdown follows, or cancelled: then the student works on outside
 * of it. After it, "上课" for the next one brings this window to the front. Hands back what ends the watch.
 */
export function followTimetable(room: Room): () => void {
  const { connection, work } = room.owners
  const isCancelled = looksForCancelled()
  const askForLesson = async () =>
    (await $Ajax.GetClassInfo({ params: {} }).catch(() => null))?.study_schedule
  let asks = false
  /** Unless the open work is safe nowhere, and the student stays with it. */
  async function leave(): Promise<boolean> {
    asks = true
    const mayGo = (await work.ide?.makeRoom().finally(() => (asks = false))) ?? true
    if (mayGo) await WebRouter.replace({ name: 'scratch' })
    return mayGo
  }
  async function look(): Promise<void> {
    if (asks) return
    if (!room.countDown.left) return clearInterval(looking)
    const lesson = await askForLesson()
    if (!lesson || !room.countDown.left || connection.hasLeft) return
    const awaited = connection.lesson.id
    if (isCancelled(lesson, awaited)) {
      if (await leave()) tellOfCancelled()
    } else if (lesson.id === awaited && isToCome(lesson, now())) {
      const start = startTimeOf({ book_time: lesson.book_time! })
      if (start === connection.startTime) return
      connection.startTime = start
      room.countToStart()
    }
  }
  async function openedAgain(): Promise<void> {
    // Perhaps nobody has ended it.
    if (connection.inClass && isToCome({ book_time: connection.startTime }, now())) return
    const next = await askForLesson()
    // Whoever has gone on elsewhere comes back to the same one.
    if (!next?.id || (next.id === connection.lesson.id && !connection.isElsewhere)) return
    if (!classIsOpen(next, now())) return
    if (!asks && !connection.hasLeft) await leave()
  }
  const looking = setInterval(() => void look(), pause)
  const endListening = globalThis.tavomiDesktop?.on('open_window', () => void openedAgain())
  return () => {
    clearInterval(looking)
    endListening?.()
  }
}
