import type { AgoraClass } from './agora-class'
import { classBegins, classIsPreparing, popoverClose } from './notices'
import type { AgoraWidget } from './page-layers'
import NoticePopover from './widgets/NoticePopover.vue'
import StartTimer from './widgets/StartTimer.vue'

const notice = (
  id: string,
  shows: (agora: AgoraClass) => boolean,
  texts: { title: string; content: string },
): AgoraWidget => ({
  component: NoticePopover,
  shows,
  props: ({ course_info }) => ({ id, ...texts, headline: `《${course_info.others}》` }),
  events: agora => ({ returnClosePopover: (closed: string) => popoverClose(agora, closed) }),
})

export const preparingWidget = notice('ready', agora => agora.ready_to_class_pop, {
  title: '准备上课',
  content: '准备开课了，老师正在准备中，请做好上课准备哦~',
})

export const beginWidget = notice('begin', agora => agora.class_begins_pop, {
  title: '开始上课',
  content: '正式开始上课啦',
})

export const timerWidget: AgoraWidget = {
  name: 'timer',
  component: StartTimer,
  props: agora => ({ startTime: agora.start_time }),
  events: agora => ({
    returnClassPrepared: () => classIsPreparing(agora),
    returnCountDownOver: () => classBegins(agora),
  }),
}
