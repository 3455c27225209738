import { everything, type Layer } from '../class-window/layers/layer'
import IdeLoadingAnimation from '../class-window/pictures/IdeLoadingAnimation.vue'
import PictureViewer from '../shell/services/PictureViewer.vue'
import { viewer } from '../shell/services/picture-viewer'
import type { AgoraClass, WidgetOperations } from './agora-class'
import { boardWidget } from './board/board-widget'
import { deviceTestWidget } from './device-test/device-test-widget'
import { leaveWindow } from './leave'
import {
  explanationWidget,
  handInWidget,
  playerWidget,
  questionCovers,
  questionWidget,
  restWidget,
  rewardWidget,
  taskWidget,
} from './lesson/lesson-widgets'
import { beginWidget, preparingWidget, timerWidget } from './notice-widgets'
import { invitationWidget, tableWidget } from './round-table/table-widgets'
import ClassOver from './widgets/ClassOver.vue'
import IdeFrame from './widgets/IdeFrame.vue'
import SidePanel from './widgets/SidePanel.vue'
import TeacherScreen from './widgets/TeacherScreen.vue'

export interface AgoraWidget extends Layer<AgoraClass> {
  /** Under this name operations reach it, as long as it is there. */
  name?: keyof WidgetOperations
}

/**
 * All that the page shows, lowest first, and what waits below each. Whoever adds something adds a row here; what it
 * is given and what follows its events stands with its subject.
 */
export const pageLayers: readonly AgoraWidget[] = [
  { component: IdeFrame, is: 'workspace' },
  { ...timerWidget, makesWay: true },
  { ...playerWidget, is: 'film' },
  { ...questionWidget, is: 'question', covers: questionCovers, holds: ['workspace'] },
  { ...explanationWidget, is: 'film', holds: everything },
  { ...rewardWidget, holds: everything },
  { ...taskWidget, is: 'question', makesWay: true },
  { ...handInWidget, is: 'question', holds: everything },
  { ...tableWidget, holds: everything },
  {
    component: PictureViewer,
    props: agora => ({ inPage: true, aside: agora.open }),
    covers: () => viewer.previewPicVisible,
    holds: ['workspace'],
  },
  // The student can write to the teacher beside all of these.
  { component: SidePanel, makesWay: true, shows: agora => !agora.is_over, props: agora => ({ agora }) },
  { component: TeacherScreen, shows: agora => agora.isSharing, holds: everything },
  { ...boardWidget, holds: everything },
  { ...restWidget, holds: everything },
  { ...deviceTestWidget, holds: everything },
  { ...invitationWidget, holds: everything },
  { ...preparingWidget, holds: everything },
  { ...beginWidget, holds: everything },
  {
    component: ClassOver,
    shows: agora => agora.is_over,
    props: ({ me }) => ({ name: me.name, star: me.star }),
    events: agora => ({ returnClose: () => leaveWindow(agora) }),
    holds: everything,
  },
  {
    component: IdeLoadingAnimation,
    shows: agora => agora.loadingMask,
    props: agora => ({ loadingProgress: agora.loadingProgress }),
    holds: everything,
  },
]
