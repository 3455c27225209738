/*
 * Brings the board back to what the cached class status says of this student, and asks for the
 * helpers' strokes. Without an entry for the student, no slides open and no drawing starts.
 */
import type { ClassStatusCache } from '#common/school/second-class'
import type { AgoraClass } from '../agora-class'
import { fetchHelpersHistory, inviteDrawTogetherPPT, joinPPTClass } from './slides'

export function synchronizedPPTCanvas(agora: AgoraClass, cache: ClassStatusCache): void {
  const { is_in_ppt_mode, current_ppt_page } = cache[agora.me.id] ?? {}
  if (is_in_ppt_mode) joinPPTClass(agora, 1000, 562, current_ppt_page)
}

export function synchronizedHelpersStatus(agora: AgoraClass, cache: ClassStatusCache): void {
  if (cache[agora.me.id]?.is_ppt_helpers) inviteDrawTogetherPPT(agora)
  fetchHelpersHistory(agora)
}
