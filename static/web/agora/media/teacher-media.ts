import { nextTick } from 'vue'
import { AgoraSocketEvents } from '#common/school/second-class'
import type { RemoteAudioTrack, RemoteVideoTrack, TrackKind } from '#platform/rtc/track-library'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { Media, PublishedMedia } from './media'

const trackKinds: readonly TrackKind[] = ['audio', 'video']

interface Received {
  video: RemoteVideoTrack | null
  audio: RemoteAudioTrack | null
}

/** What the teacher's camera, microphone and screen send, and what the student receives of it. */
export class TeacherMedia extends Watched {
  /** The teacher's screen is shown. */
  sharesScreen = false
  /** The student is to receive the teacher's microphone and camera. */
  readonly wanted: Record<TrackKind, boolean> = { audio: true, video: true }
  /** What the teacher's camera and microphone have sent, at most one entry of each kind. */
  private sent: PublishedMedia[] = []
  private screenSent: PublishedMedia[] = []
  private readonly received: Received = { video: null, audio: null }
  private readonly screen: Received = { video: null, audio: null }

  constructor(readonly media: Media) {
    super()
  }

  /** Camera and microphone are off here while the teacher shares a screen, or has switched them off. */
  private receives(kind: TrackKind): boolean {
    return !this.sharesScreen && this.wanted[kind]
  }

  /** Somebody teaches from now on: nothing of the last teacher is seen and heard any more. */
  begin(): void {
    const { client, connection } = this.media
    const { sent } = this
    this.sent = []
    if (this.screenSent.length) this.screenEnded()
    for (const { user, mediaType } of sent) {
      this.stop(mediaType)
      void client?.unsubscribeUser(user, mediaType)
    }
    this.received.video = this.received.audio = null
    // The page may have been loaded anew. What another one has switched off is on again.
    const off = classKeys.switchedOff.read()
    if (off?.teacher !== connection.teacher.id) classKeys.switchedOff.forget()
    for (const kind of trackKinds)
      this.wanted[kind] = off?.teacher !== connection.teacher.id || !off.kinds.includes(kind)
  }

  private setWanted(kind: TrackKind, on: boolean): void {
    this.wanted[kind] = on
    const kinds = trackKinds.filter(each => !this.wanted[each])
    classKeys.switchedOff.write({ teacher: this.media.connection.teacher.id, kinds })
  }

  async published(media: PublishedMedia): Promise<void> {
    this.sent = [...this.sent.filter(({ mediaType }) => mediaType !== media.mediaType), media]
    if (this.receives(media.mediaType)) await this.receive(media)
  }

  /** The entry stays: what the student is to receive can change while the teacher's line is away. */
  unpublished({ mediaType }: PublishedMedia): void {
    this.stop(mediaType)
  }

  private async receive({ user, mediaType }: PublishedMedia): Promise<void> {
    const { client, connection } = this.media
    await client?.subscribeUser(user, mediaType)
    // Somebody else has taken over meanwhile.
    if (String(user.uid) !== connection.teacher.id) return client?.unsubscribeUser(user, mediaType)
    // Switched off meanwhile.
    if (!this.receives(mediaType)) return
    if (mediaType === 'video') {
      this.received.video = user.videoTrack ?? null
      this.playPicture()
    } else {
      this.received.audio = user.audioTrack ?? null
      this.received.audio?.play()
    }
  }

  /** The teacher is seen in the side panel, or at the round table. */
  playPicture(): void {
    const { connection, steering } = this.media
    this.received.video?.play(steering.atTable ? `round_${connection.teacher.id}` : 'teacher', {
      fit: 'contain',
    })
  }

  private stop(kind: TrackKind): void {
    this.received[kind]?.stop()
  }

  async screenPublished(media: PublishedMedia): Promise<void> {
    const { client, connection, events } = this.media
    const { user, mediaType } = media
    this.screenSent.push(media)
    await client?.subscribeUser(user, mediaType)
    if (!this.screenSent.includes(media)) return
    this.sharesScreen = true
    events.emit('teacherScreen', true)
    for (const own of this.sent) {
      this.stop(own.mediaType)
      void client?.unsubscribeUser(own.user, own.mediaType)
    }
    // Its place is there only now.
    await nextTick()
    if (mediaType === 'video') {
      this.screen.video = user.videoTrack ?? null
      this.screen.video?.play('share', { fit: 'contain' })
    } else {
      this.screen.audio = user.audioTrack ?? null
      this.screen.audio?.play()
    }
    connection.socket.tell(AgoraSocketEvents.STU_RECEIVED_SCREEN)
  }

  /** Comes for the picture and for the sound of the shared screen. */
  screenEnded(): void {
    const { client, events } = this.media
    this.sharesScreen = false
    events.emit('teacherScreen', false)
    for (const { user, mediaType } of this.screenSent) void client?.unsubscribeUser(user, mediaType)
    this.screenSent = []
    this.screen.video?.stop()
    this.screen.audio?.stop()
    this.screen.video = this.screen.audio = null
    for (const own of this.sent) if (this.receives(own.mediaType)) void this.receive(own)
  }

  /** Nothing happens, and nothing is answered, when the teacher has never sent anything of this kind. */
  async want(kind: TrackKind, on: boolean, answer: string): Promise<void> {
    const { client, connection } = this.media
    const find = () => this.sent.find(({ mediaType }) => mediaType === kind)
    // A page that is loaded anew may not know it yet.
    if (!find()) await this.media.entered
    const sent = find()
    // The teacher's line may be away.
    if (sent || on) this.setWanted(kind, on)
    if (!sent) return
    if (!on) {
      this.stop(kind)
      await client?.unsubscribeUser(sent.user, kind)
    } else if (this.receives(kind)) await this.receive(sent)
    await connection.messages.reply('成功', answer, connection.me.id)
  }

  /** The class is over. */
  end(): void {
    this.sharesScreen = false
  }
}
