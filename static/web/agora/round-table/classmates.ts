/*
 * Keeps what each classmate sends apart from what is received of it, so that sound and picture are
 * fetched for those who share the table with the student. A new track is noted in `service` and
 * received at once if its sender sits there. When the table or its members change,
 * `receiveClassmates` goes through these notes again and subscribes or unsubscribes. The records
 * in `agora.classmates` are the shared state, and muting is remembered there too.
 */
import type { RemoteUser, TrackKind } from '#platform/rtc/track-library'
import type { AgoraClass, PublishedMedia } from '../agora-class'
import type { CommandCall } from '../commands'
import { playOwnPicture, playTeacherPicture } from '../media/places'
import type { Classmate } from './table-fields'

/**
 * The record is made on first use, so a classmate can be muted before any track has come.
 */
function classmateOf({ classmates }: AgoraClass, id: string): Classmate {
  return (classmates[id] ??= { service: [], audio: null, video: null, muted: false })
}

const sitsHere = ({ isRound, round_table_list }: AgoraClass, id: string) =>
  isRound && round_table_list.includes(id)

/** A classmate begins to send. Elsewhere than at the table that is only noted. */
export async function addClassmatesTrack(
  agora: AgoraClass,
  user: RemoteUser,
  kind: TrackKind,
): Promise<void> {
  // Drops an earlier entry of the same kind first; otherwise `receiveClassmates` would subscribe
  // to both.
  removeClassmatesTrack(agora, user, kind)
  const id = String(user.uid)
  const media = { user, mediaType: kind }
  classmateOf(agora, id).service.push(media)
  if (sitsHere(agora, id)) await receive(agora, id, media)
}

export function removeClassmatesTrack(agora: AgoraClass, { uid }: RemoteUser, kind: TrackKind): void {
  const classmate = classmateOf(agora, String(uid))
  classmate.service = classmate.service.filter(({ mediaType }) => mediaType !== kind)
  classmate[kind] = null
}

async function receive(agora: AgoraClass, id: string, { user, mediaType }: PublishedMedia): Promise<void> {
  const { client } = agora.TRTC
  await client?.subscribeUser(user, mediaType)
  // The student or the classmate may have left the table during the wait, so the seat is checked
  // again before anything plays.
  if (!sitsHere(agora, id)) return client?.unsubscribeUser(user, mediaType)
  const classmate = classmateOf(agora, id)
  if (mediaType === 'video') {
    classmate.video = user.videoTrack ?? null
    classmate.video?.play(`round_${id}`)
  } else {
    classmate.audio = user.audioTrack ?? null
    classmate.audio?.play()
    // A new track knows nothing of an earlier mute, so the remembered one is applied here.
    setVolume(classmate)
  }
}

/** Those at the table are seen and heard, nobody else. */
export function receiveClassmates(agora: AgoraClass): void {
  for (const [id, classmate] of Object.entries(agora.classmates))
    for (const media of classmate.service) {
      // Also runs for tracks that are already received: a picture has to be played again when its
      // seat is new.
      if (sitsHere(agora, id)) void receive(agora, id, media)
      else if (classmate[media.mediaType]) {
        // Only what was received is given back; an entry that was merely noted has no track here.
        classmate[media.mediaType] = null
        void agora.TRTC.client?.unsubscribeUser(media.user, media.mediaType)
      }
    }
}

/** Brings everybody's picture to where it belongs now. */
export function addRoundTableClassmates(agora: AgoraClass): void {
  if (!agora.isSharing) playTeacherPicture(agora)
  playOwnPicture(agora)
  receiveClassmates(agora)
}

function setVolume({ audio, muted }: Classmate): void {
  audio?.setVolume(muted ? 0 : 100)
}

export function mute(agora: AgoraClass, id: string, muted: boolean): void {
  // Lists and commands can name the student too, who is no classmate and gets no record.
  if (id === agora.me.id) return
  const classmate = classmateOf(agora, id)
  classmate.muted = muted
  setVolume(classmate)
}

/** Some commands name a member in the bytes of their message. */
export function rawText({ message }: Pick<CommandCall, 'message'>): string {
  return message.messageType === 'RAW' ? String.fromCharCode(...message.rawMessage) : ''
}

/** The flag stands behind the last hyphen: ids have hyphens too. */
export function toggleRoundTableAudio(agora: AgoraClass, call: CommandCall): void {
  // For "ab-7-true" the id is "ab-7" and the rest "-true", so the classmate is heard; with
  // "ab-7-false" the volume goes to 0.
  const text = rawText(call)
  const end = text.lastIndexOf('-')
  mute(agora, text.slice(0, end).trim(), !text.slice(end).includes('true'))
}

export function openAllClassmatesMicrophone(agora: AgoraClass): void {
  for (const id of Object.keys(agora.classmates)) mute(agora, id, false)
}
