/*
 * Lists the small panels that a class puts around an IDE and decides when they show. Each entry
 * pairs a component with, where needed, a shows predicate, which reads the stores and the class
 * controller anew at every call. The two Wisdom entries share the component and the test for a
 * ready IDE outside class, and differ in their last condition.
 */
import { SnapshotStatus } from '#common/school/class-socket'
import { getLaunchParam, getUrlParam } from '../shell/launch-params'
import { useRootStore } from '../shell/stores/root'
import { useScratchStore } from '../shell/stores/scratch'
import type { ClassWidget } from './class-pages'
import Questionnaire from './panels/widgets/Questionnaire.vue'
import SetPhone from './panels/widgets/SetPhone.vue'
import SubmitHomeworkButton from './panels/widgets/SubmitHomeworkButton.vue'
import TeacherIdeShare from './panels/widgets/TeacherIdeShare.vue'
import VRaiseHand from './panels/widgets/VRaiseHand.vue'
import Wisdom from './panels/widgets/Wisdom.vue'
import { classController } from './runtime/scratch-controller'

const inClass = () => useScratchStore().inClass
/**
 * Without a controller the chain gives undefined, which is not false and so counts as not ready.
 */
const isReady = () => classController()?.loading.mask === false

/** What stands around an IDE, of blocks or of the robot. */
export const liveWidgets: readonly ClassWidget[] = [
  { component: Questionnaire },
  { component: VRaiseHand, shows: () => inClass() && classController()?.teacherCameraSetTopStatus === true },
  {
    component: TeacherIdeShare,
    shows: () =>
      inClass() && classController()?.socket?.ideSocket.scratchInfo.status === SnapshotStatus.synsnapshot,
  },
  { component: SetPhone },
  { component: SubmitHomeworkButton, shows: inClass },
]

/** Recorded lessons, where the student has opened nothing else. */
export const wisdomInBlocks: ClassWidget = {
  component: Wisdom,
  // One launch value is enough to hide it: a project_id alone makes the last condition false.
  shows: () =>
    isReady() &&
    !inClass() &&
    !(getLaunchParam('project_id') || getLaunchParam('homeworkId') || getUrlParam('project_url')),
}

export const wisdomInRobot: ClassWidget = {
  component: Wisdom,
  shows: () => isReady() && !inClass() && Boolean(useRootStore().isWisdom),
}
