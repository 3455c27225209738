import type { DeviceChange, MediaDevice } from '#platform/rtc/track-library'
import type { AgoraClass } from '../agora-class'
import type { RtcMediaClient } from './rtc-media-client'

/** What a camera and a microphone have apart: their track, their list, and the chosen place in it. */
const kinds = {
  camera: { kind: 'videoinput', track: 'video_track', list: 'video_device', chosen: 'current_video_input' },
  microphone: {
    kind: 'audioinput',
    track: 'audio_track',
    list: 'audio_device',
    chosen: 'current_audio_input',
  },
} as const
type Device = keyof typeof kinds

/** Follows what is plugged in and out. */
export function watchDevices(agora: AgoraClass, { library }: RtcMediaClient): void {
  library.onCameraChanged = change => void hotPlugging(agora, 'camera', change)
  library.onMicrophoneChanged = change => void hotPlugging(agora, 'microphone', change)
  agora.endings.push(() => {
    library.onCameraChanged = undefined
    library.onMicrophoneChanged = undefined
  })
}

/** Reads the lists anew. */
export async function fetchAllAvailableDevices(agora: AgoraClass): Promise<void> {
  await agora.TRTC.client?.getAllDevices()
  const devices = agora.TRTC.client?.devices ?? []
  for (const { kind, list } of Object.values(kinds))
    agora[list] = devices.filter((device: MediaDevice) => device.kind === kind)
}

/** A device without a name is none that the student has allowed. */
export async function hotPlugging(agora: AgoraClass, device: Device, change: DeviceChange): Promise<void> {
  const { list, track: name } = kinds[device]
  const { client } = agora.TRTC
  const track = agora.me[name]
  const { deviceId, label } = change.device
  if (!client || !track || !label) return
  if (change.state === 'ACTIVE') return client.switchDevice(deviceId, track)
  if (label !== track.getTrackLabel()) return
  await fetchAllAvailableDevices(agora)
  const [first] = agora[list]
  if (first) await client.switchDevice(first.deviceId, track)
}

/** Another microphone or camera. */
export interface DeviceSwitch {
  isMic: boolean
  /** Places in the device list. */
  prev: number
  now: number
}

/** The student has chosen another device. Where there is none, the one before stays. */
export async function switchDevices(agora: AgoraClass, { isMic, prev, now }: DeviceSwitch): Promise<void> {
  const { list, chosen, track: name } = kinds[isMic ? 'microphone' : 'camera']
  if (now === agora[chosen]) return
  const device = agora[list][now] ?? agora[list][prev]
  if (!agora[list][now]) agora[chosen] = prev
  const track = agora.me[name]
  if (device && track) await agora.TRTC.client?.switchDevice(device.deviceId, track)
}
