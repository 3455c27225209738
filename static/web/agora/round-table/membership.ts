import { nextTick } from 'vue'
import { AgoraSocketEvents } from '#common/school/second-class'
import { $vmessage } from '../../shell/services/toast'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'
import type { CommandCall } from '../commands'
import { addRoundTableClassmates, rawText, receiveClassmates } from './classmates'
import { handsDown } from './hand'
import { pollOnlineStatus } from './online'

/** The seats need this time until pictures can play in them. */
const seatsPause = 1500

function report(agora: AgoraClass, status: boolean): void {
  const { class_id } = agora.course_info
  emitSocketActions(agora, AgoraSocketEvents.MODE_ROUND_TABLE, { class_id, status })
}

/** The teacher asks students to the round table or sends them away. The members end with a comma, or are "quit". */
export function updateRoundTableList(agora: AgoraClass, { fields }: CommandCall, enters: boolean): void {
  const [members = '', centre] = fields
  if (centre !== undefined) agora.round_main_screen_id = centre
  const list = members === 'quit' ? [] : members.slice(0, -1).split(',')
  const changed = String(list) !== String(agora.round_table_list)
  agora.round_table_list = list
  const { isRound, join_round_table_pop, me } = agora
  const sits = isRound || join_round_table_pop
  if (members === 'quit' || (!enters && sits && !list.includes(me.id))) {
    agora.round_table_list = []
    quitRoundTable(agora)
    report(agora, false)
  } else if (enters && !isRound && list.includes(me.id)) invite(agora)
  else if (changed) {
    agora.onlineTimeStamp = Date.now()
    receiveClassmates(agora)
  }
}

/** The invitation closes by itself, and leads to the table. */
export function invite(agora: AgoraClass): void {
  agora.join_round_table_pop = !agora.is_over
  report(agora, true)
}

export async function joinRoundTable(agora: AgoraClass): Promise<void> {
  const { is_testing_devices, join_round_table_pop, teacher_audio, teacher_video } = agora
  agora.join_round_table_pop = false
  if (!join_round_table_pop || is_testing_devices) return
  if (!teacher_audio || !teacher_video) {
    void $vmessage.error('加入圆桌失败，请联系老师', Infinity)
    return
  }
  agora.isRound = true
  // Only there the student can write now.
  agora.open = true
  agora.widgets.player?.pause()
  pollOnlineStatus(agora)
  await nextTick()
  clearTimeout(agora.round_timer)
  agora.round_timer = setTimeout(() => {
    addRoundTableClassmates(agora)
    agora.widgets.round?.moveToCenter(agora.round_main_screen_id)
  }, seatsPause)
}

export function quitRoundTable(agora: AgoraClass): void {
  agora.join_round_table_pop = false
  if (!agora.isRound) return
  agora.isRound = false
  clearTimeout(agora.round_timer)
  clearInterval(agora.polling_timer)
  if (agora.isHandsUp) void handsDown(agora)
  void nextTick().then(() => addRoundTableClassmates(agora))
}

/** Somebody shows something to the others, from the middle of the table. */
export function switchRoundTableCenterScreen(agora: AgoraClass, call: CommandCall): void {
  agora.widgets.round?.moveToCenter(rawText(call).trim())
}
