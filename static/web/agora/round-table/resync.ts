/*
 * Restores the round table from the cached status of the class: its members, its middle and who is
 * muted. A student who is not sitting there yet is invited again, while one who is gets the
 * classmates' tracks anew.
 */
import type { ClassStatusCache } from '#common/school/second-class'
import type { AgoraClass } from '../agora-class'
import { mute, receiveClassmates } from './classmates'
import { invite } from './membership'

const invitationPause = 500

/** Brings a student back to the round table, and whoever had its middle back there. */
export async function synchronizedRoundTable(agora: AgoraClass, cache: ClassStatusCache): Promise<void> {
  if (!cache[agora.me.id]?.is_in_round_table) return
  await new Promise(done => setTimeout(done, invitationPause))
  const members = Object.entries(cache)
  agora.round_table_list = members.filter(([, status]) => status.is_in_round_table).map(([id]) => id)
  const isTeachers = cache[agora.teacher.id]?.is_in_center
  // If the teacher has the middle, `centre` stays undefined: the teacher's id is stored below and
  // nothing is moved.
  const centre = isTeachers ? undefined : members.find(([, status]) => status.is_in_center)?.[0]
  agora.round_main_screen_id = centre ?? agora.teacher.id
  if (!agora.isRound) return invite(agora)
  agora.onlineTimeStamp = Date.now()
  receiveClassmates(agora)
  if (centre) agora.widgets.round?.moveToCenter(centre)
}

export function synchronizedRoundTableMic(agora: AgoraClass, cache: ClassStatusCache): void {
  // Only mutes: a classmate without the flag keeps the present state.
  for (const [id, { is_audio_mute, is_in_round_table }] of Object.entries(cache))
    if (is_audio_mute && is_in_round_table) mute(agora, id, true)
}
