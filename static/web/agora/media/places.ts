import type { AgoraClass } from '../agora-class'

/** The teacher is seen in the side panel, or at the round table. */
export function playTeacherPicture({ isRound, teacher }: AgoraClass): void {
  teacher.video_track?.play(isRound ? `round_${teacher.id}` : 'teacher', { fit: 'contain' })
}

/** The student's own picture: the shared screen, or else the camera. The device test shows the camera. */
export function playOwnPicture({ isRound, is_testing_devices, me }: AgoraClass): void {
  const { id, share_track, video_track } = me
  const [picture] = [share_track ?? video_track].flat()
  if (is_testing_devices) video_track?.play('test')
  else picture?.play(isRound ? `round_${id}` : 'me')
}
