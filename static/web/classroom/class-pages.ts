import { type Component, defineAsyncComponent } from 'vue'
import { getBrowserInfo } from '#common/browser-info'
import type { ClassRoute } from '../shell/course-redirect'
import { useScratchStore } from '../shell/stores/scratch'
import BlockIde from './BlockIde.vue'
import CheckDevice from './device-check/CheckDevice.vue'
import BeginClassTips from './panels/BeginClassTips.vue'
import ChatOpener from './panels/ChatOpener.vue'
import ClassRecess from './panels/ClassRecess.vue'
import ContinueClass from './panels/ContinueClass.vue'
import CountDown from './panels/CountDown.vue'
import IdeLoadingAnimation from './panels/IdeLoadingAnimation.vue'
import LatelyVideo from './panels/LatelyVideo.vue'
import { blockTasks } from './panels/lesson-video/block-tasks'
import ClassVideo from './panels/lesson-video/ClassVideo.vue'
import MemeryTips from './panels/MemeryTips.vue'
import RefreshButton from './panels/RefreshButton.vue'
import SidePanel from './panels/SidePanel.vue'
import TipsDialog from './panels/TipsDialog.vue'
import UploadProgress from './panels/UploadProgress.vue'
import { PythonController } from './runtime/python-controller'
import { RobotController } from './runtime/robot-controller'
import { classController, ScratchController } from './runtime/scratch-controller'

export interface ClassWidget {
  component: Component
  /** Asked again whenever what it reads changes; without it the widget is always there. */
  shows?(): boolean
  props?(): object
}

/** What a class window holds for one kind of lesson. */
export interface ClassPageKind {
  controller: new () => ScratchController
  /** Where the student works; it fills the page, and is made once the lesson's data have come. */
  workspace: Component
  widgets: readonly ClassWidget[]
}

const countDown: ClassWidget = { component: CountDown }
const beginClassTips: ClassWidget = { component: BeginClassTips }
const deviceCheck: ClassWidget = { component: CheckDevice }

const inClass = () => useScratchStore().inClass

/** Where teacher and student write to each other, and what the teacher's commands show. */
const classFlow: ClassWidget[] = [
  { component: ChatOpener, shows: () => inClass() && !classController()?.imVisible },
  { component: SidePanel, shows: inClass },
  { component: TipsDialog, shows: inClass },
  { component: ContinueClass },
  { component: ClassRecess },
]

const blockWidgets: ClassWidget[] = [
  countDown,
  {
    component: IdeLoadingAnimation,
    shows: () => classController()?.loading.mask ?? true,
    props: () => ({ loadingProgress: classController()?.loading.progress }),
  },
  beginClassTips,
  deviceCheck,
  { component: RefreshButton, shows: () => useScratchStore().canRefresh },
  ...classFlow,
  { component: ClassVideo, shows: inClass, props: () => ({ workspace: blockTasks }) },
  { component: LatelyVideo, shows: () => inClass() && useScratchStore().latelyVideo !== null },
  { component: UploadProgress },
  { component: MemeryTips, shows: () => getBrowserInfo().system === 'win' },
]

/** Comes with a code editor, which other classes need not load. */
const pythonWorkspace = defineAsyncComponent(() => import('./PythonWorkspace.vue'))

export const classPages: Record<ClassRoute, ClassPageKind> = {
  scratch: { controller: ScratchController, workspace: BlockIde, widgets: blockWidgets },
  pythonClass: {
    controller: PythonController,
    workspace: pythonWorkspace,
    widgets: [countDown, beginClassTips, deviceCheck],
  },
  rovik: { controller: RobotController, workspace: BlockIde, widgets: blockWidgets },
}
