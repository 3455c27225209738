import { trackRoom } from '#platform/rtc/track-room'
import type { AgoraClass } from '../agora-class'
import { sendResponseRAWMessage } from '../messages/replies'
import { watchDevices } from './devices'
import { playOwnPicture } from './places'
import { RtcMediaClient } from './rtc-media-client'
import { endShare, onShareScreenEnded, ownTracks } from './screen-share'
import { onUserPublished, onUserUnPublished } from './teacher-media'

const levelPause = 300

/** Enters the class's room and sends camera and microphone, as far as there are any. */
export async function initTRTC(agora: AgoraClass): Promise<void> {
  const { me, TRTC } = agora
  const client = new RtcMediaClient(trackRoom, TRTC.appId, TRTC.token, TRTC.channel)
  TRTC.client = client
  client.client.on('user-published', (user, kind) => void onUserPublished(agora, user, kind))
  client.client.on('user-unpublished', (user, kind) => onUserUnPublished(agora, user, kind))
  await client.joinChannel(me.id)

  me.video_track = (await client.createLocalVideoTrack()) ?? null
  playOwnPicture(agora)
  // It is not played: loudspeakers would howl.
  me.audio_track = (await client.createLocalAudioTrack()) ?? null
  if (agora.is_over || agora.has_left) return closeOwnMedia(agora)
  createVolumeMonitor(agora)
  // Names of devices can be read only from here on.
  void watchDevices(agora, client)
  // A command may have come before there was a camera.
  if (!me.share_track && !agora.is_audio_only_mode) await client.publishStream(ownTracks(agora))
}

function createVolumeMonitor(agora: AgoraClass): void {
  const timer = setInterval(() => {
    agora.volume = Math.floor((agora.me.audio_track?.getVolumeLevel() ?? 0) * 100)
  }, levelPause)
  agora.endings.push(() => clearInterval(timer))
}

/** The student is neither seen nor heard, and only listens. */
export async function beginAudioOnlyMode(agora: AgoraClass): Promise<void> {
  agora.is_audio_only_mode = true
  await agora.TRTC.client?.unpublishStream(ownTracks(agora))
  await endShare(agora)
  playOwnPicture(agora)
  await sendResponseRAWMessage(agora, '成功', 'AUDIOMODE', agora.me.id)
}

/** The teacher wants the camera, in place of whatever else the student sends. */
export async function endAudioOnlyMode(agora: AgoraClass): Promise<void> {
  agora.is_audio_only_mode = false
  await onShareScreenEnded(agora)
}

/** Gives the devices back and leaves the room. */
export async function closeOwnMedia(agora: AgoraClass): Promise<void> {
  const { me, TRTC } = agora
  await endShare(agora)
  for (const track of ownTracks(agora)) track.close()
  me.video_track = null
  me.audio_track = null
  await TRTC.client?.leaveChannel()
}
