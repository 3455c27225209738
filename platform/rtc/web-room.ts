/*
 * Offers a MediaRoom as whole streams, one for each person, instead of single tracks. An own
 * stream gathers its tracks in `initialize`, and `publish` hands them with the profile to the
 * room, which must have been entered by then. In the other direction the room's events are
 * translated into the client's, and remote streams are thin views that ask the room at each call.
 * Being removed or losing the connection ends in the same place: the room is left and the state
 * becomes "DISCONNECTED".
 */
import { Emitter } from '#common/emitter'
import { destroyTrack } from '#common/media-access'
import type { MediaKind } from '#common/school/media-room'
import type { Audience } from './audience'
import { captureCamera, captureMicrophone, captureScreen } from './capture'
import { MediaRoom } from './room'
import type {
  ClientEvents,
  ClientOptions,
  LocalStream,
  RemoteStream,
  RtcClient,
  StreamOptions,
  StreamProfile,
  WebRtcLibrary,
} from './web-library'

class OwnStream implements LocalStream {
  profile: StreamProfile | undefined
  readonly #stream = new MediaStream()
  readonly #events = new Emitter<{ 'screen-sharing-stopped': [] }>()

  constructor(readonly options: StreamOptions) {}

  readonly on: LocalStream['on'] = (name, listener) => void this.#events.on(name, listener)

  /**
   * Has to come before `initialize` to shape the capture, and before `publish` to reach the room.
   */
  setVideoProfile(profile: StreamProfile): void {
    this.profile = profile
  }

  async initialize(): Promise<void> {
    const { audioSource, videoSource, audio, video, screen, microphoneId, cameraId } = this.options
    const given = [audioSource, videoSource].filter(track => track !== undefined)
    for (const track of given) this.#stream.addTrack(track)
    // Tracks from the caller rule out the devices altogether: with only `audioSource` given,
    // `video: true` opens no camera.
    if (given.length) return
    try {
      if (screen) this.#stream.addTrack(await captureScreen(this.profile))
      else if (video) this.#stream.addTrack(await captureCamera(cameraId, this.profile))
      if (audio) this.#stream.addTrack(await captureMicrophone(microphoneId))
    } catch (failure) {
      // If the camera opened and the microphone then failed, the camera would otherwise stay in
      // use.
      this.close()
      throw failure
    }
    if (screen)
      this.getVideoTrack()?.addEventListener('ended', () => this.#events.emit('screen-sharing-stopped'))
  }

  get tracks(): MediaStreamTrack[] {
    return this.#stream.getTracks()
  }

  getAudioTrack(): MediaStreamTrack | undefined {
    return this.#stream.getAudioTracks()[0]
  }

  getVideoTrack(): MediaStreamTrack | undefined {
    return this.#stream.getVideoTracks()[0]
  }

  muteAudio(): void {
    // A disabled track sends silence but keeps its device, so unmuting needs no new capture.
    for (const track of this.#stream.getAudioTracks()) track.enabled = false
  }

  unmuteAudio(): void {
    for (const track of this.#stream.getAudioTracks()) track.enabled = true
  }

  close(): void {
    destroyTrack(this.#stream)
  }
}

class RoomClient implements RtcClient {
  readonly #room = new MediaRoom()
  readonly #events = new Emitter<ClientEvents>()
  readonly #streams = new Map<string, RemoteStream>()

  constructor(readonly options: ClientOptions) {
    const room = this.#room
    room.on('joined', userId => this.#events.emit('peer-join', { userId }))
    room.on('left', userId => this.#events.emit('peer-leave', { userId }))
    // Going from [] to ['audio'] adds the stream, from ['audio'] to ['audio', 'video'] updates it,
    // and back to [] removes it.
    room.on('sends', (person, now, before) => {
      const stream = this.#streamOf(person)
      if (now.length && before.length) this.#events.emit('stream-updated', { stream })
      else if (now.length) this.#events.emit('stream-added', { stream })
      else {
        // Whoever wants the next stream subscribes it anew.
        room.receive(person, [])
        this.#events.emit('stream-removed', { stream })
      }
    })
    room.on('received', person => {
      const stream = this.#streamOf(person)
      this.#events.emit('stream-subscribed', { stream })
      this.#events.emit('stream-updated', { stream })
    })
    room.on('removed', () => {
      // Told before the state changes, so that listeners know the reason when "DISCONNECTED"
      // arrives.
      this.#events.emit('client-banned', { message: 'removed from the room' })
      this.#lost()
    })
    room.on('lost', () => this.#lost())
  }

  readonly on: RtcClient['on'] = (name, listener) => this.#events.on(name, listener)

  setAudience(audience: Audience): void {
    this.#room.setAudience(audience)
  }

  async join({ roomId }: { roomId: number }): Promise<void> {
    const { userId, userSig } = this.options
    this.#events.emit('connection-state-changed', { state: 'CONNECTING' })
    // A failed entry rejects here, and "CONNECTED" is then not emitted.
    await this.#room.enter({ room: roomId, person: userId, signature: userSig })
    this.#events.emit('connection-state-changed', { state: 'CONNECTED' })
  }

  async leave(): Promise<void> {
    // Emits no state: a departure of one's own choice is not reported as a lost connection.
    this.#room.leave()
  }

  async publish(stream: LocalStream): Promise<void> {
    if (!this.#room.isIn) throw new Error('not in the room')
    const { tracks, profile } = stream as OwnStream
    this.#room.send(tracks, profile)
  }

  async unpublish(): Promise<void> {
    // An empty list withdraws everything, whichever stream the caller names.
    this.#room.send([])
  }

  async subscribe(stream: RemoteStream, { audio, video }: { audio: boolean; video: boolean }): Promise<void> {
    const kinds: MediaKind[] = [
      ...(audio ? (['audio'] as const) : []),
      ...(video ? (['video'] as const) : []),
    ]
    // Replaces what was asked before: audio alone after both drops the video. It resolves once the
    // room has been asked; the arrival of tracks is told by "stream-subscribed".
    this.#room.receive(stream.getUserId(), kinds)
  }

  async unsubscribe(stream: RemoteStream): Promise<void> {
    this.#room.receive(stream.getUserId(), [])
  }

  /** Its user enters the room again with a new client. */
  #lost(): void {
    this.#room.leave()
    this.#events.emit('connection-state-changed', { state: 'DISCONNECTED' })
  }

  #streamOf(person: string): RemoteStream {
    const room = this.#room
    let stream = this.#streams.get(person)
    if (!stream) {
      // Holds no tracks or flags of its own, so one object stays right while the person starts and
      // stops sending, and listeners can compare streams by identity.
      stream = {
        getUserId: () => person,
        isRemote: () => true,
        hasAudio: () => room.sendsOf(person).includes('audio'),
        hasVideo: () => room.sendsOf(person).includes('video'),
        getAudioTrack: () => room.track(person, 'audio'),
        getVideoTrack: () => room.track(person, 'video'),
      }
      this.#streams.set(person, stream)
    }
    return stream
  }
}

/** The school's own rooms in the shape of the web library. */
export const webRoom: WebRtcLibrary = {
  createClient: options => new RoomClient(options),
  createStream: options => new OwnStream(options),
  checkSystemRequirements: async () => typeof RTCPeerConnection === 'function',
  // Pages outside a secure context have no `mediaDevices`, hence the optional step.
  isScreenShareSupported: () => typeof navigator.mediaDevices?.getDisplayMedia === 'function',
}
