import { playAudio } from '#common/sounds'
import endSound from '../../class-window/sounds/recess-end.mp3'
import { formatClock } from '../../shell/clock-text'
import type { AgoraClass } from '../agora-class'

/** The class server tells the time left each second; after so long without a word the rest ends by itself. */
const silence = 5000

/** @param rest seconds left */
export function rest(agora: AgoraClass, { id, rest }: { id: string; rest: number }): void {
  if (agora.is_testing_devices || !agora.has_testing_devices || id !== agora.me.id) return
  closeRest(agora)
  if (rest <= 0) {
    playAudio(endSound).catch(() => {})
    return
  }
  agora.rest_time = formatClock(rest)
  agora.rest_cover = true
  agora.rest_timer = setTimeout(() => closeRest(agora), rest * 1000 + silence)
}

export function closeRest(agora: AgoraClass): void {
  clearTimeout(agora.rest_timer)
  agora.rest_cover = false
  agora.rest_time = '00:00'
}
