import { AgoraSocketEvents } from '#common/school/second-class'
import type { LocalTrack } from '#platform/rtc/track-library'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'
import { sendResponseRAWMessage } from '../messages/replies'
import { playOwnPicture } from './places'

const shareStatus = { sharing: 1, failed: 2, ended: 3 } as const

/** Camera and microphone, as far as there are any. */
export function ownTracks({ me }: AgoraClass): LocalTrack[] {
  return [me.video_track, me.audio_track].filter(track => track !== null)
}

function report(agora: AgoraClass, status: number, camera?: boolean): void {
  const { class_id } = agora.course_info
  emitSocketActions(agora, AgoraSocketEvents.STU_SHARE_STATUS, { class_id, status })
  if (camera !== undefined)
    emitSocketActions(agora, AgoraSocketEvents.STU_CAMERA_STATUS, { class_id, status: camera })
}

/** Sends the screen in place of camera and microphone. */
export async function createShareScreenTrack(agora: AgoraClass): Promise<void> {
  const { me, TRTC } = agora
  const { client } = TRTC
  if (!client || agora.is_over) return
  if (me.share_track) await onShareScreenEnded(agora)
  try {
    agora.share_wanted = true
    const share = await client.createScreenShareTrack()
    const tracks = [share].flat()
    // Asked twice, or no longer wanted: the student may have taken time to choose.
    if (me.share_track || !agora.share_wanted) return closeAll(tracks)
    me.share_track = share
    await client.unpublishStream(ownTracks(agora))
    if (!(await client.publishStream(tracks))) throw new Error('not published')
    me.video_track?.stop()
    const [picture] = tracks
    picture!.on('track-ended', () => {
      if (me.share_track === share) void onShareScreenEnded(agora)
    })
    // Its sound is heard here already.
    playOwnPicture(agora)
    void sendResponseRAWMessage(agora, '成功', 'FETCHSCREEN', me.id)
    report(agora, shareStatus.sharing, false)
  } catch (failure) {
    if (me.share_track) await sendCameraAgain(agora)
    report(agora, shareStatus.failed, true)
    // Spelled so by the teacher's client.
    const reason = (failure as { code?: string }).code === 'PERMISSION_DENIED' ? 'REJECT' : 'UNKOWN'
    void sendResponseRAWMessage(agora, '错误', 'FETCHSCREEN', reason, me.name)
  }
}

/** Camera and microphone again, after a shared screen or after a time of listening only. */
export async function onShareScreenEnded(agora: AgoraClass): Promise<void> {
  const shared = agora.me.share_track !== null
  await sendCameraAgain(agora)
  if (shared) report(agora, shareStatus.ended)
}

async function sendCameraAgain(agora: AgoraClass): Promise<void> {
  await endShare(agora)
  await agora.TRTC.client?.publishStream(ownTracks(agora))
  playOwnPicture(agora)
}

/** Takes the shared screen back, if there is one; one that is still to come is not wanted any more. */
export async function endShare(agora: AgoraClass): Promise<void> {
  const { me, TRTC } = agora
  agora.share_wanted = false
  if (!me.share_track) return
  const tracks = [me.share_track].flat()
  me.share_track = null
  await TRTC.client?.unpublishStream(tracks)
  closeAll(tracks)
}

function closeAll(tracks: LocalTrack[]): void {
  for (const track of tracks) track.close()
}
