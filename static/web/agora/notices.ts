import type { AgoraClass } from './agora-class'
import { testOnce } from './device-test/testing'

/** The countdown runs: the lesson is still ahead. */
export function classIsPreparing(agora: AgoraClass): void {
  agora.ready_to_class_pop = true
}

/** The lesson's start has come. */
export function classBegins(agora: AgoraClass): void {
  agora.ready_to_class_pop = false
  agora.class_begins_pop = true
}

/** The teacher begins, perhaps before the booked time. */
export function classIsBegin(agora: AgoraClass): void {
  const { timer } = agora.widgets
  if (!timer || timer.hide) return
  timer.close()
  classBegins(agora)
}

/** The student has read a notice. */
export function popoverClose(agora: AgoraClass, id: string): void {
  if (id === 'ready') agora.ready_to_class_pop = false
  else agora.class_begins_pop = false
  testOnce(agora)
}
