import { type Component, defineAsyncComponent } from 'vue'
import { getBrowserInfo } from '#common/browser-info'
import IdeLoadingAnimation from '../class-window/pictures/IdeLoadingAnimation.vue'
import type { ClassRoute } from '../shell/course-redirect'
import { getLaunchParam } from '../shell/launch-params'
import { useScratchStore } from '../shell/stores/scratch'
import BlockIde from './BlockIde.vue'
import { blockWorkspace, robotWorkspace } from './block-workspace'
import CheckDevice from './device-check/CheckDevice.vue'
import { liveWidgets, wisdomInBlocks, wisdomInRobot } from './live-widgets'
import BeginClassTips from './panels/BeginClassTips.vue'
import BeginnerGuide from './panels/BeginnerGuide.vue'
import ChatOpener from './panels/ChatOpener.vue'
import ClassRecess from './panels/ClassRecess.vue'
import ContinueClass from './panels/ContinueClass.vue'
import CountDown from './panels/CountDown.vue'
import HomeworkPanel from './panels/homework/HomeworkPanel.vue'
import LatelyVideo from './panels/LatelyVideo.vue'
import ClassVideo from './panels/lesson-video/ClassVideo.vue'
import MemeryTips from './panels/MemeryTips.vue'
import RefreshButton from './panels/RefreshButton.vue'
import SidePanel from './panels/SidePanel.vue'
import TipsDialog from './panels/TipsDialog.vue'
import UploadProgress from './panels/UploadProgress.vue'
import { pythonWorkspace } from './python-workspace'
import type { ClassWorkspace } from './runtime/class-workspace'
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
  /** Where the student works; it fills the page. It loads at once, and opens when `started` says that the lesson's data have come. */
  screen: Component
  /** What the lesson does there, from the entry into the class to its end. */
  workspace: ClassWorkspace
  widgets: readonly ClassWidget[]
}

const inClass = () => useScratchStore().inClass

/** Where teacher and student write to each other, and what the teacher's commands show. */
const classFlow: ClassWidget[] = [
  { component: ChatOpener, shows: () => inClass() && !classController()?.imVisible },
  { component: SidePanel, shows: inClass },
  { component: TipsDialog, shows: inClass },
  { component: ContinueClass },
  { component: ClassRecess, shows: inClass },
]

/** What every class has. */
const classWidgets: ClassWidget[] = [
  { component: CountDown },
  {
    component: IdeLoadingAnimation,
    shows: () => classController()?.loading.mask ?? true,
    props: () => ({
      loadingProgress: classController()?.loading.progress,
      lifts: classController()?.loading.lifts,
    }),
  },
  { component: BeginClassTips },
  { component: CheckDevice },
  ...classFlow,
  { component: LatelyVideo, shows: () => inClass() && useScratchStore().latelyVideo !== null },
  { component: MemeryTips, shows: () => getBrowserInfo().system === 'win' },
]

const blockWidgets: ClassWidget[] = [
  ...classWidgets,
  { component: RefreshButton, shows: () => useScratchStore().canRefresh },
  { component: ClassVideo, shows: inClass },
  { component: UploadProgress },
  {
    component: HomeworkPanel,
    shows: () => Boolean(getLaunchParam('homeworkId') && classController()?.ideGui),
  },
  ...liveWidgets,
]

const pythonWidgets: ClassWidget[] = [
  ...classWidgets,
  { component: ClassVideo, shows: inClass, props: () => ({ coversPage: true }) },
  { component: BeginnerGuide },
]

/** Comes with a code editor, which other classes need not load. */
const PythonWorkspace = defineAsyncComponent(() => import('./PythonWorkspace.vue'))

export const classPages: Record<ClassRoute, ClassPageKind> = {
  scratch: {
    controller: ScratchController,
    screen: BlockIde,
    workspace: blockWorkspace,
    widgets: [...blockWidgets, wisdomInBlocks],
  },
  pythonClass: {
    controller: PythonController,
    screen: PythonWorkspace,
    workspace: pythonWorkspace,
    widgets: pythonWidgets,
  },
  rovik: {
    controller: RobotController,
    screen: BlockIde,
    workspace: robotWorkspace,
    widgets: [...blockWidgets, wisdomInRobot],
  },
}
