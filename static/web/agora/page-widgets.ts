import type { Component } from 'vue'
import IdeLoadingAnimation from '../class-window/pictures/IdeLoadingAnimation.vue'
import type { AgoraClass, WidgetOperations } from './agora-class'
import { boardWidget } from './board/board-widget'
import { deviceTestWidget } from './device-test/device-test-widget'
import { leaveWindow } from './leave'
import { lessonCards, lessonWidgets } from './lesson/lesson-widgets'
import { classBegins, classIsPreparing, popoverClose } from './notices'
import { invitationWidget, tableWidget } from './round-table/table-widgets'
import ClassOver from './widgets/ClassOver.vue'
import NoticePopover from './widgets/NoticePopover.vue'
import SidePanel from './widgets/SidePanel.vue'
import StartTimer from './widgets/StartTimer.vue'
import TeacherScreen from './widgets/TeacherScreen.vue'

export interface AgoraWidget {
  component: Component
  /** Under this name operations reach it, as long as it is there. */
  name?: keyof WidgetOperations
  /** Without it the widget is always there. */
  shows?(agora: AgoraClass): boolean
  props?(agora: AgoraClass): object
  /** What the page does on the widget's events. */
  // biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own
  events?(agora: AgoraClass): Record<string, (...values: any[]) => unknown>
}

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

/** What lies over the IDE, lowest first. */
export const pageWidgets: AgoraWidget[] = [
  ...lessonWidgets,
  tableWidget,
  { component: SidePanel, shows: agora => !agora.is_over, props: agora => ({ agora }) },
  { component: TeacherScreen, shows: agora => agora.isSharing },
  boardWidget,
  ...lessonCards,
  deviceTestWidget,
  invitationWidget,
  notice('ready', agora => agora.ready_to_class_pop, {
    title: '准备上课',
    content: '准备开课了，老师正在准备中，请做好上课准备哦~',
  }),
  notice('begin', agora => agora.class_begins_pop, { title: '开始上课', content: '正式开始上课啦' }),
  {
    name: 'timer',
    component: StartTimer,
    props: agora => ({ startTime: agora.start_time }),
    events: agora => ({
      returnClassPrepared: () => classIsPreparing(agora),
      returnCountDownOver: () => classBegins(agora),
    }),
  },
  {
    component: ClassOver,
    shows: agora => agora.is_over,
    props: ({ me }) => ({ name: me.name, star: me.star }),
    events: agora => ({ returnClose: () => leaveWindow(agora) }),
  },
  {
    component: IdeLoadingAnimation,
    shows: agora => agora.loadingMask,
    props: agora => ({ loadingProgress: agora.loadingProgress }),
  },
]
