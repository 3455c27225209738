import { comesBack } from '#common/media-access'
import { AgoraSocketEvents } from '#common/school/second-class'
import type { DeviceTrack, LocalTrack, MicrophoneTrack, TrackKind } from '#platform/rtc/track-library'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { Media } from './media'

const levelPause = 300
/** What the class server is told of a shared screen. */
const shareStatus = { sharing: 1, failed: 2, ended: 3 } as const

/** The student's camera and microphone, and the screen that takes their place when the teacher wants to see it. */
export class OwnMedia extends Watched {
  camera: DeviceTrack | null = null
  microphone: MicrophoneTrack | null = null
  /** With the screen's sound, a pair. */
  screen: LocalTrack | [video: LocalTrack, audio: LocalTrack] | null = null
  /** Level of the microphone, 0 to 100. */
  volume = 0
  /** The student is neither seen nor heard. */
  onlyListens = false
  /** The teacher has asked for the screen, and for nothing else since. */
  private screenWanted = false
  private measuring: ReturnType<typeof setInterval> | undefined

  constructor(readonly media: Media) {
    super()
  }

  /** Camera and microphone, as far as there are any. */
  private get tracks(): LocalTrack[] {
    return [this.camera, this.microphone].filter(track => track !== null)
  }

  /** @param entered the room can be sent to */
  async open(entered: Promise<unknown>): Promise<void> {
    const client = this.media.client!
    this.onlyListens = classKeys.onlyListens.read() ?? false
    this.measuring = setInterval(() => {
      this.volume = Math.floor((this.microphone?.getVolumeLevel() ?? 0) * 100)
    }, levelPause)
    // None waits for another: a camera can take its time, and the device check begins with the microphone.
    await Promise.all([
      this.openOne('video', entered, async () => {
        this.camera = (await client.createLocalVideoTrack()) ?? null
        this.play()
        return this.camera
      }),
      // It is not played: loudspeakers would howl.
      this.openOne('audio', entered, async () => {
        this.microphone = (await client.createLocalAudioTrack()) ?? null
        return this.microphone
      }),
    ])
  }

  /** Camera or microphone, as soon as there is one. */
  private async openOne(
    kind: TrackKind,
    entered: Promise<unknown>,
    create: () => Promise<LocalTrack | null>,
  ): Promise<void> {
    const { connection, devices } = this.media
    const track = await create()
    if (!connection.inClass || connection.hasLeft) return this.media.leave()
    // Names of devices can be read only from here on.
    void devices.read()
    if (!track) {
      const isMissed = () => connection.inClass && !connection.hasLeft
      if (await comesBack(kind, isMissed)) await this.openOne(kind, entered, create)
      return
    }
    await entered
    // A command may have come before there was a camera.
    if (connection.inClass && !this.screen && !this.onlyListens)
      await this.media.client?.publishStream([track])
  }

  /** The shared screen, or else the camera. The device check shows the camera. */
  play(): void {
    const { connection, inCheck, steering } = this.media
    const [picture] = [this.screen ?? this.camera].flat()
    if (inCheck) this.camera?.play('test')
    else picture?.play(steering.atTable ? `round_${connection.me.id}` : 'me')
  }

  async onlyListen(): Promise<void> {
    const { client, connection } = this.media
    this.onlyListens = true
    classKeys.onlyListens.write(true)
    await client?.unpublishStream(this.tracks)
    await this.endScreen()
    this.play()
    await connection.messages.reply('成功', 'AUDIOMODE', connection.me.id)
  }

  /** The teacher wants the camera, in place of whatever else the student sends. */
  async showCamera(): Promise<void> {
    this.onlyListens = false
    classKeys.onlyListens.forget()
    await this.endSharing()
  }

  /** Sends the screen in place of camera and microphone. */
  async shareScreen(): Promise<void> {
    const { client, connection } = this.media
    const { me, messages } = connection
    if (!client || !connection.inClass) return
    if (this.screen) await this.endSharing()
    try {
      this.screenWanted = true
      const screen = await client.createScreenShareTrack()
      const tracks = [screen].flat()
      // Asked twice, or no longer wanted: the student may have taken time to choose.
      if (this.screen || !this.screenWanted) return closeAll(tracks)
      this.screen = screen
      await client.unpublishStream(this.tracks)
      if (!(await client.publishStream(tracks))) throw new Error('not published')
      this.camera?.stop()
      const [picture] = tracks
      picture!.on('track-ended', () => {
        if (this.screen === screen) void this.endSharing()
      })
      // Its sound is heard here already.
      this.play()
      void messages.reply('成功', 'FETCHSCREEN', me.id)
      this.tellShared(shareStatus.sharing, false)
    } catch (failure) {
      if (this.screen) await this.sendCameraAgain()
      this.tellShared(shareStatus.failed, !this.onlyListens)
      // Spelled so by the teacher's client.
      const reason = (failure as { code?: string }).code === 'PERMISSION_DENIED' ? 'REJECT' : 'UNKOWN'
      void messages.reply('错误', 'FETCHSCREEN', reason, me.name)
    }
  }

  /** Camera and microphone again, unless the teacher has switched them off. */
  private async endSharing(): Promise<void> {
    const shared = this.screen !== null
    await this.sendCameraAgain()
    if (shared) this.tellShared(shareStatus.ended)
  }

  private tellShared(status: number, camera?: boolean): void {
    const { socket } = this.media.connection
    socket.tell(AgoraSocketEvents.STU_SHARE_STATUS, { status })
    if (camera !== undefined) socket.tell(AgoraSocketEvents.STU_CAMERA_STATUS, { status: camera })
  }

  private async sendCameraAgain(): Promise<void> {
    await this.endScreen()
    if (!this.onlyListens) await this.media.client?.publishStream(this.tracks)
    this.play()
  }

  /** Takes the shared screen back, if there is one; one that is still to come is not wanted any more. */
  private async endScreen(): Promise<void> {
    this.screenWanted = false
    if (!this.screen) return
    const tracks = [this.screen].flat()
    this.screen = null
    await this.media.client?.unpublishStream(tracks)
    closeAll(tracks)
  }

  async close(): Promise<void> {
    await this.endScreen()
    closeAll(this.tracks)
    this.camera = this.microphone = null
  }

  end(): void {
    clearInterval(this.measuring)
  }
}

function closeAll(tracks: LocalTrack[]): void {
  for (const track of tracks) track.close()
}
