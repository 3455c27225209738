import type { Listener } from '#common/emitter'
import type { Audience } from './audience'

/** How a client stands to its room. */
export type ConnectionState = 'DISCONNECTED' | 'CONNECTING' | 'RECONNECTING' | 'CONNECTED'

export interface StreamProfile {
  width: number
  height: number
  frameRate: number
  /** In kbit/s. */
  bitrate: number
}

/** Where a stream's tracks come from: from the caller, or from the devices. */
export interface StreamOptions {
  audioSource?: MediaStreamTrack | undefined
  videoSource?: MediaStreamTrack | undefined
  audio?: boolean
  microphoneId?: string | undefined
  video?: boolean
  cameraId?: string | undefined
  screen?: boolean
}

export interface LocalStream {
  setVideoProfile(profile: StreamProfile): void
  /** Takes hold of the devices. Its failure can have a numeric code. */
  initialize(): Promise<void>
  getAudioTrack(): MediaStreamTrack | undefined
  getVideoTrack(): MediaStreamTrack | undefined
  muteAudio(): void
  unmuteAudio(): void
  /** Gives the devices back. */
  close(): void
  on(event: 'screen-sharing-stopped', listener: () => void): void
}

export interface RemoteStream {
  getUserId(): string
  isRemote(): boolean
  hasAudio(): boolean
  hasVideo(): boolean
  /** Only of what has been subscribed. */
  getAudioTrack(): MediaStreamTrack | undefined
  getVideoTrack(): MediaStreamTrack | undefined
}

export type ClientEvents = {
  'stream-added': [{ stream: RemoteStream }]
  'stream-removed': [{ stream: RemoteStream }]
  /** Also when a subscription has brought tracks. */
  'stream-updated': [{ stream: RemoteStream }]
  'stream-subscribed': [{ stream: RemoteStream }]
  /** After the client's own `leave` there is none. */
  'connection-state-changed': [{ state: ConnectionState }]
  'peer-join': [{ userId: string }]
  'peer-leave': [{ userId: string }]
  /** The user has been taken out of the room. */
  'client-banned': [{ message: string }]
  error: [{ message: string; getCode(): number }]
}

export interface RtcClient {
  on<Name extends keyof ClientEvents>(name: Name, listener: Listener<ClientEvents[Name]>): unknown
  /** To be set before the entry, and again whenever its answers have changed. A vendor's library may lack it. */
  setAudience?(audience: Audience): void
  join(options: { roomId: number; role: 'anchor' }): Promise<void>
  leave(): Promise<void>
  /** Fails outside the room. */
  publish(stream: LocalStream): Promise<void>
  unpublish(stream: LocalStream): Promise<void>
  subscribe(stream: RemoteStream, options: { audio: boolean; video: boolean }): Promise<void>
  unsubscribe(stream: RemoteStream): Promise<void>
}

export interface ClientOptions {
  mode: 'live'
  sdkAppId: number
  userId: string
  userSig: string
}

/** Sound and picture of a class as web pages have them. A vendor's library can stand behind the same calls. */
export interface WebRtcLibrary {
  createClient(options: ClientOptions): RtcClient
  createStream(options: StreamOptions): LocalStream
  /** Whether this browser can send. */
  checkSystemRequirements(): Promise<boolean>
  isScreenShareSupported(): boolean
}
