import { nextTick } from 'vue'
import { AgoraSocketEvents } from '#common/school/second-class'
import type { RemoteUser, TrackKind } from '#platform/rtc/track-library'
import type { AgoraClass, PublishedMedia } from '../agora-class'
import { emitSocketActions } from '../class-socket'
import { sendResponseRAWMessage } from '../messages/replies'
import { addClassmatesTrack, removeClassmatesTrack } from '../round-table/classmates'
import { playTeacherPicture } from './places'

/** The teacher's camera and microphone are off here while the teacher shares a screen, or has switched them off. */
function receives({ isSharing, teacher_audio, teacher_video }: AgoraClass, kind: TrackKind): boolean {
  return !isSharing && (kind === 'audio' ? teacher_audio : teacher_video)
}

/** Somebody begins to send. */
export async function onUserPublished(agora: AgoraClass, user: RemoteUser, kind: TrackKind): Promise<void> {
  const { me, teacher } = agora
  const id = String(user.uid)
  if (id === teacher.id) {
    const others = teacher.stream_info.filter(({ mediaType }) => mediaType !== kind)
    teacher.stream_info = [...others, { user, mediaType: kind }]
    if (receives(agora, kind)) await receiveTeacher(agora, { user, mediaType: kind })
  } else if (id === teacher.shareId) await receiveShare(agora, { user, mediaType: kind })
  else if (id !== me.id && id !== me.shareId) await addClassmatesTrack(agora, user, kind)
}

/** Somebody no longer sends this. */
export function onUserUnPublished(agora: AgoraClass, user: RemoteUser, kind: TrackKind): void {
  const { teacher } = agora
  const id = String(user.uid)
  if (id === teacher.shareId) remoteShareTrackEnded(agora)
  else if (id === teacher.id) {
    teacher.stream_info = teacher.stream_info.filter(({ mediaType }) => mediaType !== kind)
    stopTeacher(agora, kind)
  } else removeClassmatesTrack(agora, user, kind)
}

async function receiveTeacher(agora: AgoraClass, { user, mediaType }: PublishedMedia): Promise<void> {
  const { teacher, TRTC } = agora
  await TRTC.client?.subscribeUser(user, mediaType)
  // Switched off meanwhile.
  if (!receives(agora, mediaType)) return
  if (mediaType === 'video') teacher.video_track = user.videoTrack ?? null
  else teacher.audio_track = user.audioTrack ?? null
  playTeacher(agora, mediaType)
}

function playTeacher(agora: AgoraClass, kind: TrackKind): void {
  if (kind === 'video') playTeacherPicture(agora)
  else agora.teacher.audio_track?.play()
}

function stopTeacher({ teacher }: AgoraClass, kind: TrackKind): void {
  if (kind === 'video') teacher.video_track?.stop()
  else teacher.audio_track?.stop()
}

async function receiveShare(agora: AgoraClass, { user, mediaType }: PublishedMedia): Promise<void> {
  const { course_info, teacher, TRTC } = agora
  teacher.share_info = [...teacher.share_info, { user, mediaType }]
  await TRTC.client?.subscribeUser(user, mediaType)
  if (!teacher.share_info.some(entry => entry.user === user && entry.mediaType === mediaType)) return
  agora.open = false
  agora.isSharing = true
  for (const own of teacher.stream_info) {
    stopTeacher(agora, own.mediaType)
    void TRTC.client?.unsubscribeUser(own.user, own.mediaType)
  }
  // Its place is there only now.
  await nextTick()
  if (mediaType === 'video') {
    teacher.share_video_track = user.videoTrack ?? null
    teacher.share_video_track?.play('share', { fit: 'contain' })
  } else {
    teacher.share_audio_track = user.audioTrack ?? null
    teacher.share_audio_track?.play()
  }
  const { class_id } = course_info
  emitSocketActions(agora, AgoraSocketEvents.STU_RECEIVED_SCREEN, { class_id })
}

/** Comes for the picture and for the sound of the shared screen. */
function remoteShareTrackEnded(agora: AgoraClass): void {
  const { teacher, TRTC } = agora
  agora.open = true
  agora.isSharing = false
  for (const { user, mediaType } of teacher.share_info) void TRTC.client?.unsubscribeUser(user, mediaType)
  teacher.share_info = []
  teacher.share_video_track?.stop()
  teacher.share_audio_track?.stop()
  teacher.share_video_track = null
  teacher.share_audio_track = null
  for (const own of teacher.stream_info) if (receives(agora, own.mediaType)) void receiveTeacher(agora, own)
}

export function toggleTeacherMicrophone(agora: AgoraClass, disable: boolean): Promise<void> {
  return toggle(agora, 'audio', disable, disable ? 'MUTETEACHER' : 'UNMUTETEACHER')
}

export function toggleTeacherCamera(agora: AgoraClass, disable: boolean): Promise<void> {
  return toggle(agora, 'video', disable, disable ? 'DISABLECAMERA' : 'ENABLECAMERA')
}

/** Nothing happens, and nothing is answered, when the teacher sends nothing of this kind. */
async function toggle(agora: AgoraClass, kind: TrackKind, disable: boolean, answer: string): Promise<void> {
  const { me, teacher, TRTC } = agora
  const sent = teacher.stream_info.find(({ mediaType }) => mediaType === kind)
  if (!sent) return
  agora[kind === 'audio' ? 'teacher_audio' : 'teacher_video'] = !disable
  if (disable) {
    stopTeacher(agora, kind)
    await TRTC.client?.unsubscribeUser(sent.user, kind)
  } else if (receives(agora, kind)) await receiveTeacher(agora, sent)
  await sendResponseRAWMessage(agora, '成功', answer, me.id)
}
