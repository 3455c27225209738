import { watch } from 'vue'
import { $preview } from '../../shell/services/preview'
import type { ScratchController } from '../runtime/scratch-controller'

/** The lesson's video waits while the teacher has the class's attention. Each reason acts on its own change. */
export function pauseForTeacher(controller: ScratchController): void {
  const reasons = [
    () => controller.teacherCameraSetTopStatus,
    () => controller.roomStatus.roundTableModel,
    () => controller.roomStatus.teacherScreenShare,
    () => controller.roomStatus.isGroupChat === 1,
    () => controller.socket?.canvasSocket.isOpen === true,
  ]
  watch(reasons, (now, before) => {
    for (const [index, holds] of now.entries()) {
      if (holds === before[index]) continue
      if (!holds) controller.lessonVideo?.play()
      else {
        controller.lessonVideo?.pause()
        $preview.close()
      }
    }
  })
}
