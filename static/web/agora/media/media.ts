import { watch } from 'vue'
import { Emitter } from '#common/emitter'
import type { AgoraLogin } from '#common/school/class-login'
import type { Audience } from '#platform/rtc/audience'
import type { RemoteUser, TrackKind } from '#platform/rtc/track-library'
import { trackRoom } from '#platform/rtc/track-room'
import { Voices } from '../../class-window/voices'
import { Watched } from '../../class-window/watched'
import type { Connection } from '../connection/connection'
import type { Steering } from '../steering/steering'
import { Devices } from './devices'
import { OwnMedia } from './own-media'
import { RtcMediaClient } from './rtc-media-client'
import { TeacherMedia } from './teacher-media'

/** Somebody's picture or sound that can be received. */
export interface PublishedMedia {
  user: RemoteUser
  mediaType: TrackKind
}

type MediaEvents = {
  /** A classmate begins to send this, or ends it. */
  published: [PublishedMedia]
  unpublished: [PublishedMedia]
  /** The teacher's screen comes, or goes. */
  teacherScreen: [shown: boolean]
}

/** Sound and picture: what the student and the teacher send, and where it plays. */
export class Media extends Watched {
  readonly events = new Emitter<MediaEvents>()
  client: RtcMediaClient | undefined
  /** The student is in the room, and the page knows what the others send. */
  entered: Promise<unknown> = Promise.resolve()
  /** The camera shows in the device check. */
  inCheck = false
  readonly devices = new Devices(this)
  readonly own = new OwnMedia(this)
  readonly teacher = new TeacherMedia(this)
  readonly voices = new Voices()
  /** Of everybody who teaches, or may take over: it is announced only once. */
  private fromTeachers: PublishedMedia[] = []

  constructor(
    readonly connection: Connection,
    readonly steering: Steering,
  ) {
    super()
    watch(
      () => [steering.tableMembers, steering.atTable],
      () => this.client?.client.setAudience?.(this.audience),
    )
    watch(
      () => connection.teacher,
      () => {
        this.teacher.begin()
        for (const media of this.fromTeachers) void this.receive(media)
      },
      { flush: 'sync' },
    )
  }

  /** Classmates see and hear each other at the round table alone. The list also has who was refused there. */
  private readonly audience: Audience = student => {
    const { atTable, tableMembers } = this.steering
    const bothSit = atTable && [this.connection.me.id, student].every(id => tableMembers.includes(id))
    return bothSit ? ['audio', 'video'] : []
  }

  /** Enters the class's room and sends camera and microphone, as far as there are any. */
  async open({ app_id, rtc_token, channel_name }: AgoraLogin): Promise<void> {
    const client = new RtcMediaClient(trackRoom, app_id, rtc_token, channel_name)
    this.client = client
    client.client.on('user-published', (user, mediaType) => void this.published({ user, mediaType }))
    client.client.on('user-unpublished', (user, mediaType) => this.unpublished({ user, mediaType }))
    client.client.setAudience?.(this.audience)
    this.entered = client.joinChannel(this.connection.me.id)
    this.devices.watch()
    await this.own.open(this.entered)
  }

  /** Brings the pictures of teacher and student to where they belong now. */
  play(): void {
    if (!this.teacher.sharesScreen) this.teacher.playPicture()
    this.own.play()
  }

  private published(media: PublishedMedia): void {
    const { connection } = this
    const { me } = connection
    const id = String(media.user.uid)
    if (id.startsWith('t-')) {
      this.fromTeachers = [...this.withoutOld(media), media]
      void this.receive(media)
      // Somebody may have just taken over.
      void connection.memberOf(id.replace('t-s-', 't-'))
    } else if (id !== me.id && id !== me.shareId) this.events.emit('published', media)
  }

  private withoutOld({ user, mediaType }: PublishedMedia): PublishedMedia[] {
    return this.fromTeachers.filter(old => old.user.uid !== user.uid || old.mediaType !== mediaType)
  }

  /** Only what the present teacher sends. */
  private async receive(media: PublishedMedia): Promise<void> {
    const { teacher } = this.connection
    const id = String(media.user.uid)
    if (id === teacher.id) await this.teacher.published(media)
    else if (id === teacher.shareId) await this.teacher.screenPublished(media)
  }

  private unpublished(media: PublishedMedia): void {
    const { teacher } = this.connection
    const id = String(media.user.uid)
    this.fromTeachers = this.withoutOld(media)
    if (id === teacher.shareId) this.teacher.screenEnded()
    else if (id === teacher.id) this.teacher.unpublished(media)
    else if (!id.startsWith('t-')) this.events.emit('unpublished', media)
  }

  /** Gives the devices back and leaves the room. */
  async leave(): Promise<void> {
    this.voices.endNote()
    await this.own.close()
    await this.client?.leaveChannel()
  }

  /** The page goes. */
  end(): void {
    this.devices.end()
    this.own.end()
    void this.leave()
  }
}
