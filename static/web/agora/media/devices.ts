import { shallowReactive } from 'vue'
import type { DeviceChange, MediaDevice } from '#platform/rtc/track-library'
import type { Media } from './media'

/** Devices of one kind, and the place of the chosen one among them. */
interface DeviceChoice {
  readonly kind: MediaDevice['kind']
  list: MediaDevice[]
  chosen: number
}
export type DeviceName = 'camera' | 'microphone'

/** The cameras and microphones of the computer. */
export class Devices {
  readonly camera = shallowReactive<DeviceChoice>({ kind: 'videoinput', list: [], chosen: 0 })
  readonly microphone = shallowReactive<DeviceChoice>({ kind: 'audioinput', list: [], chosen: 0 })

  constructor(readonly media: Media) {}

  /** Follows what is plugged in and out. */
  watch(): void {
    const { library } = this.media.client!
    library.onCameraChanged = change => void this.plugged('camera', change)
    library.onMicrophoneChanged = change => void this.plugged('microphone', change)
  }

  /** Reads the lists anew. */
  async read(): Promise<void> {
    const devices = (await this.media.client?.getAllDevices()) ?? []
    for (const choice of [this.camera, this.microphone])
      choice.list = devices.filter(({ kind }) => kind === choice.kind)
  }

  /** A device without a name is none that the student has allowed. */
  async plugged(name: DeviceName, { device: { deviceId, label }, state }: DeviceChange): Promise<void> {
    const track = this.media.own[name]
    if (!track || !label) return
    if (state === 'ACTIVE') return this.use(name, deviceId)
    if (label !== track.getTrackLabel()) return
    await this.read()
    const [first] = this[name].list
    if (first) await this.use(name, first.deviceId)
  }

  /** The student has chosen the one at this place. Where there is none, the one before stays. */
  async choose(name: DeviceName, place: number): Promise<void> {
    const choice = this[name]
    const device = choice.list[place]
    if (!device || place === choice.chosen) return
    choice.chosen = place
    await this.use(name, device.deviceId)
  }

  private async use(name: DeviceName, deviceId: string): Promise<void> {
    const track = this.media.own[name]
    if (track) await this.media.client?.switchDevice(deviceId, track)
  }

  end(): void {
    const { library } = this.media.client ?? {}
    if (library) library.onCameraChanged = library.onMicrophoneChanged = undefined
  }
}
