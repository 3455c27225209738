export interface DeviceCounts {
  mic: number
  camera: number
}

/** How many microphones and cameras there are. A headset has several entries of one group. */
export async function countDevices(): Promise<DeviceCounts> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  const groups = (kind: MediaDeviceKind) =>
    new Set(devices.filter(device => device.kind === kind).map(({ groupId }) => groupId)).size
  return { mic: groups('audioinput'), camera: groups('videoinput') }
}
