import { ClassModel } from '../../shell/vocabulary/classroom'
import type { ScratchController } from '../room/scratch-controller'

export function hasTeacherPicture({ classRoom, classModel, webrtc }: ScratchController): boolean {
  const { webRtcVideoStatus, videoStream } = classRoom.teacher ?? {}
  if (classModel === ClassModel.audio || !webRtcVideoStatus) return false
  return webrtc?.trtcModel === 'electron' || Boolean(videoStream)
}

/** The teacher shares a screen with this student, and its picture is there. */
export function seesTeacherScreen(controller: ScratchController): boolean {
  return controller.roomStatus.teacherScreenShare && hasTeacherPicture(controller)
}
