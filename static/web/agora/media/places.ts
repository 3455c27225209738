import type { AgoraClass } from '../agora-class'

/** The boxes in which teacher and student are seen: in the side panel, or at the round table. */
export const teacherBox = ({ isRound, teacher }: AgoraClass) => (isRound ? `round_${teacher.id}` : 'teacher')
const ownBox = ({ isRound, me }: AgoraClass) => (isRound ? `round_${me.id}` : 'me')

/** The student's own picture: the shared screen, or else the camera. */
export function playOwnPicture(agora: AgoraClass): void {
  const { share_track, video_track } = agora.me
  const [picture] = [share_track ?? video_track].flat()
  picture?.play(ownBox(agora))
}
