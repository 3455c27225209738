/*
 * Puts one client of the RTC library, made in the constructor, behind methods that take and return
 * tracks. Creating a track does not send it: a caller hands it to publishStream, and later gives
 * the same track to unpublishStream to take it back. The channel has to be joined before anything
 * is published or subscribed to. Except for the screen, each library call runs through noted with
 * a message that names the step.
 */
import type {
  DeviceTrack,
  LocalTrack,
  MediaDevice,
  MicrophoneTrack,
  RemoteUser,
  TrackClient,
  TrackKind,
  TrackRtcLibrary,
} from '#platform/rtc/track-library'
import { noted } from '../connection/noted'

/**
 * The page's way to sound and picture. What fails is noted in the console, and gives nothing: the class goes on with
 * what there is. Only the shared screen's failure reaches the caller.
 */
export class RtcMediaClient {
  readonly client: TrackClient

  constructor(
    readonly library: TrackRtcLibrary,
    readonly appId: string,
    readonly token: string,
    readonly channel: string,
  ) {
    this.client = library.createClient({ mode: 'rtc', codec: 'vp8' })
  }

  joinChannel(uid: string): Promise<unknown> {
    return noted('加入房间失败', this.client.join(this.appId, this.channel, this.token, uid))
  }

  async leaveChannel(): Promise<void> {
    await noted('离开房间失败', this.client.leave())
  }

  createLocalVideoTrack(): Promise<DeviceTrack | undefined> {
    return noted('创建本地视频流失败', this.library.createCameraVideoTrack())
  }

  createLocalAudioTrack(): Promise<MicrophoneTrack | undefined> {
    return noted('创建本地音频流失败', this.library.createMicrophoneAudioTrack())
  }

  /**
   * With 'auto' the library returns a pair when the browser shares sound too, otherwise a single
   * track, so callers flatten the result. The rejection passes through untouched because screen
   * sharing reads its code to tell PERMISSION_DENIED from other failures.
   */
  createScreenShareTrack(): Promise<LocalTrack | [video: LocalTrack, audio: LocalTrack]> {
    return this.library.createScreenVideoTrack({ encoderConfig: '1080p_1' }, 'auto')
  }

  /** Answers whether they are sent. */
  async publishStream(tracks: LocalTrack[]): Promise<boolean> {
    // The library's promise carries no useful value, so success becomes true here, and undefined
    // after a failure becomes false below.
    const published = this.client.publish(tracks).then(() => true)
    return (await noted('发布流失败', published)) ?? false
  }

  async unpublishStream(tracks: LocalTrack[]): Promise<void> {
    await noted('取消发布流失败', this.client.unpublish(tracks))
  }

  async subscribeUser(user: RemoteUser, kind: TrackKind): Promise<void> {
    await noted(`订阅${user.uid}失败`, this.client.subscribe(user, kind))
  }

  async unsubscribeUser(user: RemoteUser, kind: TrackKind): Promise<void> {
    await noted(`取消订阅${user.uid}失败`, this.client.unsubscribe(user, kind))
  }

  getAllDevices(): Promise<MediaDevice[] | undefined> {
    return noted('读取设备失败', this.library.getDevices())
  }

  async switchDevice(deviceId: string, track: DeviceTrack): Promise<void> {
    await noted('切换设备失败', track.setDevice(deviceId))
  }
}
