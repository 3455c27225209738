import { ClassModel } from '../../../shell/vocabulary/classroom'
import type { ScratchController } from '../../runtime/scratch-controller'

/** The teacher shares a screen with this student, and its picture is there. */
export function seesTeacherScreen(controller: ScratchController): boolean {
  const { roomStatus, classRoom, classModel, webrtc } = controller
  const { webRtcVideoStatus, videoStream } = classRoom.teacher ?? {}
  const isShared = roomStatus.teacherScreenShare && classModel !== ClassModel.audio
  return Boolean(webRtcVideoStatus && isShared && (webrtc?.trtcModel === 'electron' || videoStream))
}
