import { now } from '#common/clock'
import { isToCome } from '#common/school/class-time'
import type { StudySchedule } from '#common/school/lesson'
import { $msgBox } from '../shell/services/message-box'

/**
 * Tells from one answer of the timetable to the next whether a student waits in vain. A single one without the lesson
 * may be a mistake of the service; none at all says nothing.
 */
export function looksForCancelled(): (
  answer: Partial<StudySchedule> | undefined,
  awaited: unknown,
) => boolean {
  let misses = 0
  return (answer, awaited) => {
    const stays = !answer || (answer.id === awaited && isToCome(answer, now()))
    misses = stays ? 0 : misses + 1
    return misses > 1
  }
}

/** The student is outside of the class now, and goes on with the open work. */
export function tellOfCancelled(): void {
  void $msgBox.alert({ title: '课程取消', msg: '这节课取消了，你可以继续自己创作。' }).catch(() => {})
}
