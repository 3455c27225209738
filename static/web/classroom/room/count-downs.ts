import { now, parseTime } from '#common/clock'
import { isToCome } from '#common/school/class-time'
import { classKeys, wasInRoom } from '../../class-window/class-keys'
import { $Ajax } from '../../shell/server-api'
import { useLiveClassStore } from '../../shell/stores/live-class'

/** Counts down to the lesson, unless the page was only loaded anew in the middle of it. */
export function classCountDown(): void {
  const liveClass = useLiveClassStore()
  const { lesson } = liveClass
  if (!lesson || !isToCome(lesson, now())) {
    liveClass.stopOpenClassCountDown()
    return
  }
  if (classKeys.videoInfo.read() && wasInRoom(liveClass.classData.room_id)) return
  liveClass.startOpenClassCountDown(Math.round((parseTime(lesson.book_time) - now()) / 1000))
}

/** Counts down what is left of a break. */
export async function recessCountDown(): Promise<void> {
  const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
  const left = reply?.study_schedule.remain_rest_duration
  if (left) useLiveClassStore().startRecessCountDown(left)
}
