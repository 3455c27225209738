import type { Audience } from './audience'

/** A camera, microphone, loudspeaker as the browser lists it. */
export type MediaDevice = Pick<MediaDeviceInfo, 'kind' | 'deviceId' | 'label'>

/** A device was plugged in ("ACTIVE") or taken away. */
export interface DeviceChange {
  device: { deviceId: string; label: string }
  state: 'ACTIVE' | 'INACTIVE'
}

export interface MediaTrack {
  readonly trackMediaType: 'audio' | 'video'
  /** Pictures play in the element with this id, voices anywhere. */
  play(element?: string, options?: { fit?: 'cover' | 'contain' }): void
  stop(): void
}

export interface RemoteVideoTrack extends MediaTrack {
  readonly trackMediaType: 'video'
}

export interface RemoteAudioTrack extends MediaTrack {
  readonly trackMediaType: 'audio'
  /** From 0 to 100. */
  setVolume(volume: number): void
}

export interface LocalTrack extends MediaTrack {
  /** Lets go of the device. */
  close(): void
  getTrackLabel(): string
  /** The device or the screen is gone, not by `close`. */
  on(event: 'track-ended', listener: () => void): void
}

/** A track that comes from a camera or a microphone. */
export interface DeviceTrack extends LocalTrack {
  setDevice(deviceId: string): Promise<void>
}

export interface MicrophoneTrack extends DeviceTrack {
  readonly trackMediaType: 'audio'
  /** From 0 to 1. */
  getVolumeLevel(): number
}

export interface RemoteUser {
  readonly uid: string | number
  /** What has been subscribed. */
  readonly videoTrack?: RemoteVideoTrack | undefined
  readonly audioTrack?: RemoteAudioTrack | undefined
}

export type TrackKind = 'audio' | 'video'

export interface TrackClient {
  /** Each kind is announced and taken back by itself, to who joins later too. */
  on(
    event: 'user-published' | 'user-unpublished',
    listener: (user: RemoteUser, kind: TrackKind) => void,
  ): void
  /** To be set before the entry, and again whenever its answers have changed. A vendor's library may lack it. */
  setAudience?(audience: Audience): void
  join(appId: string, channel: string, token: string, uid: string): Promise<unknown>
  leave(): Promise<void>
  publish(tracks: LocalTrack | LocalTrack[]): Promise<void>
  unpublish(tracks: LocalTrack | LocalTrack[]): Promise<void>
  /** Resolves when the user's record has the track. */
  subscribe(user: RemoteUser, kind: TrackKind): Promise<void>
  unsubscribe(user: RemoteUser, kind: TrackKind): Promise<void>
}

/**
 * Sound and picture of a class track by track. After a lost connection the client enters the room again by itself, and
 * the others are announced anew. A vendor's library can stand behind the same calls.
 */
export interface TrackRtcLibrary {
  createClient(options: { mode: 'rtc'; codec: 'vp8' }): TrackClient
  createCameraVideoTrack(): Promise<DeviceTrack>
  createMicrophoneAudioTrack(): Promise<MicrophoneTrack>
  /** With its sound, where the browser gives that too: then a pair. A refusal has the code "PERMISSION_DENIED". */
  createScreenVideoTrack(
    options: { encoderConfig: '1080p_1' },
    withAudio: 'auto',
  ): Promise<LocalTrack | [video: LocalTrack, audio: LocalTrack]>
  getDevices(): Promise<MediaDevice[]>
  onCameraChanged: ((change: DeviceChange) => void) | undefined
  onMicrophoneChanged: ((change: DeviceChange) => void) | undefined
}
