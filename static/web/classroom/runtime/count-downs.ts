import { now, parseTime } from '#common/clock'
import { classKeys, wasInRoom } from '../../class-window/class-keys'
import { $Ajax } from '../../shell/server-api'
import { useScratchStore } from '../../shell/stores/scratch'

/** Counts down to the lesson, unless the page was only loaded anew in the middle of it. */
export function classCountDown(): void {
  const { study_schedule, classData, startOpenClassCountDown } = useScratchStore()
  const again = classKeys.videoInfo.read() && wasInRoom(classData.room_id)
  if (!study_schedule?.id || again) return
  startOpenClassCountDown(Math.round((parseTime(study_schedule.book_time) - now()) / 1000))
}

/** Counts down what is left of a break. */
export async function recessCountDown(): Promise<void> {
  const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
  const left = reply?.study_schedule.remain_rest_duration
  if (left) useScratchStore().startOpenRecessCountDowm(left)
}
