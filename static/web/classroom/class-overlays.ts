import { useScratchStore } from '../shell/stores/scratch'
import type { ClassWidget } from './class-pages'
import ClassOver from './panels/class-over/ClassOver.vue'
import Exam from './panels/exam/Exam.vue'
import { paper } from './panels/exam/exam-paper'
import Feedback from './panels/feedback/Feedback.vue'
import AudioAnimation from './panels/overlays/AudioAnimation.vue'
import LastProjectPublish from './panels/overlays/LastProjectPublish.vue'
import PerfectInfo from './panels/overlays/PerfectInfo.vue'
import RoundtableLayer from './panels/round-table/RoundtableLayer.vue'
import { classController } from './runtime/scratch-controller'
import DrawingBoard from './whiteboard/DrawingBoard.vue'

const inClass = () => useScratchStore().inClass

function isSeated(): boolean {
  const { webrtc, roomStatus } = classController() ?? {}
  return Boolean(webrtc && roomStatus?.roundTableModel)
}

/** What may lie over every class page, whatever its kind, once it is known who the student is. */
export const classOverlays: readonly ClassWidget[] = [
  { component: PerfectInfo },
  { component: AudioAnimation, shows: () => useScratchStore().classBegins },
  {
    component: DrawingBoard,
    shows: () => inClass() && classController()?.socket?.canvasSocket.isOpen === true,
  },
  {
    component: RoundtableLayer,
    // The connection for sound and picture comes once the devices have been checked.
    shows: () => inClass() && isSeated(),
  },
  { component: Exam, shows: () => inClass() || paper.value?.visible === true },
  { component: Feedback },
  { component: ClassOver },
  { component: LastProjectPublish },
]
