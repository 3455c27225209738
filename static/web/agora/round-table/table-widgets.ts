/*
 * Describes two layers of the class page, the round table and the invitation to it. What they show
 * is derived from `agora`, and their events call functions that change it: closing the invitation
 * can set `isRound`, which makes the table appear.
 */
import type { AgoraWidget } from '../page-layers'
import NoticePopover from '../widgets/NoticePopover.vue'
import { addRoundTableClassmates } from './classmates'
import { handsDown, handsUp } from './hand'
import { joinRoundTable } from './membership'
import RoundTable from './RoundTable.vue'

export const tableWidget: AgoraWidget = {
  name: 'round',
  component: RoundTable,
  shows: agora => agora.isRound,
  props: agora => ({
    list: agora.students,
    classMates: agora.round_table_list,
    teacher: agora.teacher,
    me: agora.me.id,
    starList: agora.miyou_star_received_list,
    needUpdate: agora.onlineTimeStamp,
    isHandsUp: agora.isHandsUp,
  }),
  events: agora => ({
    // Pictures play inside the seats, so they are all placed again once the seats have been laid.
    updateFinished: () => addRoundTableClassmates(agora),
    returnHandsUp: () => handsUp(agora),
    returnHandsDown: () => handsDown(agora),
  }),
}

export const invitationWidget: AgoraWidget = {
  component: NoticePopover,
  shows: agora => agora.join_round_table_pop,
  props: () => ({
    id: 'round',
    auto: true,
    title: '邀请加入圆桌讨论',
    content:
      '现在有一个好玩的圆桌互动讨论环节， 你可以认识和你一起上课的小伙伴哦 ～我们一起去看看吧！o(=•ェ•=)m',
  }),
  events: agora => ({ returnClosePopover: () => joinRoundTable(agora) }),
}
