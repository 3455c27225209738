import type { RemoteAudioTrack, RemoteVideoTrack } from '#platform/rtc/track-library'
import type { Media, PublishedMedia } from '../../media/media'

/** What a classmate sends, and what of it is received. */
interface Classmate {
  /** At most one entry of each kind. */
  sent: PublishedMedia[]
  audio: RemoteAudioTrack | null
  video: RemoteVideoTrack | null
  /** The teacher has taken the classmate's voice away. */
  muted: boolean
}

/** Who is seen and heard at the round table: those who sit there, nobody else. */
export class Classmates {
  private readonly all = new Map<string, Classmate>()

  /** @param sits whether this member and the student both sit there */
  constructor(
    readonly media: Media,
    readonly sits: (id: string) => boolean,
  ) {
    media.events.on('published', media => void this.published(media))
    media.events.on('unpublished', media => this.forget(media))
  }

  private of(id: string): Classmate {
    const known = this.all.get(id) ?? { sent: [], audio: null, video: null, muted: false }
    this.all.set(id, known)
    return known
  }

  private async published(media: PublishedMedia): Promise<void> {
    this.forget(media)
    const id = String(media.user.uid)
    this.of(id).sent.push(media)
    if (this.sits(id)) await this.receive(id, media)
  }

  private forget({ user, mediaType: kind }: PublishedMedia): void {
    const classmate = this.of(String(user.uid))
    classmate.sent = classmate.sent.filter(({ mediaType }) => mediaType !== kind)
    classmate[kind] = null
  }

  private async receive(id: string, { user, mediaType }: PublishedMedia): Promise<void> {
    const { client } = this.media
    await client?.subscribeUser(user, mediaType)
    if (!this.sits(id)) return client?.unsubscribeUser(user, mediaType)
    const classmate = this.of(id)
    if (mediaType === 'video') {
      classmate.video = user.videoTrack ?? null
      classmate.video?.play(`round_${id}`)
    } else {
      classmate.audio = user.audioTrack ?? null
      classmate.audio?.play()
      setVolume(classmate)
    }
  }

  /** Somebody has sat down or gone. */
  receiveAll(): void {
    for (const [id, classmate] of this.all)
      for (const media of classmate.sent) {
        if (this.sits(id)) void this.receive(id, media)
        else if (classmate[media.mediaType]) {
          classmate[media.mediaType] = null
          void this.media.client?.unsubscribeUser(media.user, media.mediaType)
        }
      }
  }

  mute(id: string, muted: boolean): void {
    if (id === this.media.connection.me.id) return
    const classmate = this.of(id)
    classmate.muted = muted
    setVolume(classmate)
  }

  hearAll(): void {
    for (const id of this.all.keys()) this.mute(id, false)
  }
}

function setVolume({ audio, muted }: Classmate): void {
  audio?.setVolume(muted ? 0 : 100)
}
