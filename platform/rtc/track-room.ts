/*
 * Builds clients and local tracks from the capture functions, and watches the list of devices. The
 * first call of `getDevices` starts the watch; from then on each change is compared with the list
 * read last, and the differences go to the two handlers. Without that first call no change is
 * told.
 */
import { captureCamera, captureMicrophone, captureScreenTracks } from './capture'
import { OwnTrack } from './own-track'
import { RoomTrackClient } from './track-client'
import type {
  DeviceChange,
  DeviceTrack,
  LocalTrack,
  MediaDevice,
  MicrophoneTrack,
  TrackRtcLibrary,
} from './track-library'

const cameraSize = { width: 320, height: 240, frameRate: 15 }
const screenSize = { width: 1920, height: 1080, frameRate: 5 }

/** The school's own rooms in the shape of the library that sends and receives single tracks. */
class TrackRoom implements TrackRtcLibrary {
  onCameraChanged: ((change: DeviceChange) => void) | undefined
  onMicrophoneChanged: ((change: DeviceChange) => void) | undefined
  #devices: MediaDevice[] | undefined

  createClient(): RoomTrackClient {
    return new RoomTrackClient()
  }

  async createCameraVideoTrack(): Promise<DeviceTrack> {
    // Opens the first picture and goes along with the track, so that opening through it again
    // keeps the same size.
    const open = (deviceId?: ConstrainDOMString) => captureCamera(deviceId, cameraSize)
    return new OwnTrack(await open(), open)
  }

  async createMicrophoneAudioTrack(): Promise<MicrophoneTrack> {
    const open = (deviceId?: ConstrainDOMString) => captureMicrophone(deviceId)
    return new OwnTrack(await open(), open) as unknown as MicrophoneTrack
  }

  async createScreenVideoTrack(): Promise<LocalTrack | [video: LocalTrack, audio: LocalTrack]> {
    const stream = await captureScreenTracks(screenSize, true).catch((failure: DOMException) => {
      // Only a refusal gets the code that callers look for; other failures pass unchanged.
      const refused = failure.name === 'NotAllowedError'
      throw refused ? Object.assign(new Error(failure.message), { code: 'PERMISSION_DENIED' }) : failure
    })
    const video = new OwnTrack(stream.getVideoTracks()[0]!)
    const [sound] = stream.getAudioTracks()
    return sound ? [video, new OwnTrack(sound)] : video
  }

  async getDevices(): Promise<MediaDevice[]> {
    if (!this.#devices) {
      // Set before the list is awaited, so that a second call in the meantime adds no second
      // listener.
      this.#devices = []
      navigator.mediaDevices.addEventListener('devicechange', () => void this.#compare())
    }
    this.#devices = await navigator.mediaDevices.enumerateDevices()
    return this.#devices
  }

  /** Tells what was plugged in and out. */
  async #compare(): Promise<void> {
    // Must be read first, because `getDevices` overwrites the list.
    const before = this.#devices ?? []
    const now = await this.getDevices()
    const tell = (devices: MediaDevice[], others: MediaDevice[], state: DeviceChange['state']) => {
      for (const { kind, deviceId, label } of devices) {
        // The kind counts too, as an input and an output can share an id such as "default".
        if (others.some(other => other.kind === kind && other.deviceId === deviceId)) continue
        const change = { device: { deviceId, label }, state }
        if (kind === 'videoinput') this.onCameraChanged?.(change)
        else if (kind === 'audioinput') this.onMicrophoneChanged?.(change)
      }
    }
    // With cameras A and B before and B and C now, C is told as "ACTIVE" and A as "INACTIVE".
    // Loudspeakers are compared but not told.
    tell(now, before, 'ACTIVE')
    tell(before, now, 'INACTIVE')
  }
}

export const trackRoom: TrackRtcLibrary = new TrackRoom()
