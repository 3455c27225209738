import type { People } from './people'

export function hasTeacherPicture({ teacher, steering, media }: People): boolean {
  const { webRtcVideoStatus, videoStream } = teacher ?? {}
  if (steering.voicesOnly || !webRtcVideoStatus) return false
  return media.webrtc?.trtcModel === 'electron' || Boolean(videoStream)
}

/** The teacher shares a screen with this student, and its picture is there. */
export function seesTeacherScreen(people: People): boolean {
  return people.roomStatus.teacherScreenShare && hasTeacherPicture(people)
}
