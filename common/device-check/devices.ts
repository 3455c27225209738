import { destroyTrack } from '../media-access'
import type { DeviceInfo } from '../school/settings'

export type DeviceKind = 'audioinput' | 'videoinput'

/**
 * The student's microphones or cameras, one entry for each group, since one device can be listed twice.
 * The chosen one is that with the label, else the first.
 */
export async function listDevices(
  kind: DeviceKind,
  label?: string,
): Promise<{ devices: DeviceInfo[]; chosen: DeviceInfo | undefined }> {
  const known = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? []
  const own = known.filter(device => device.kind === kind && device.deviceId !== 'default')
  const devices = own
    .filter(({ groupId }, index) => own.findIndex(other => other.groupId === groupId) === index)
    .map(({ deviceId, label, groupId }) => ({ deviceId, label, groupId }))
  return { devices, chosen: devices.find(device => device.label === label) ?? devices[0] }
}

/**
 * Opens the chosen camera or microphone, or any when none is chosen. The stream ends with the signal, even when it comes
 * only then.
 */
export async function openDevice(
  kind: DeviceKind,
  chosen: DeviceInfo | undefined,
  signal: AbortSignal,
): Promise<MediaStream> {
  signal.throwIfAborted()
  const device = chosen?.deviceId ? { deviceId: { exact: chosen.deviceId } } : {}
  const wanted = kind === 'audioinput' ? { audio: device } : { video: { ...device, facingMode: 'user' } }
  const stream = await navigator.mediaDevices.getUserMedia(wanted)
  if (signal.aborted) destroyTrack(stream)
  signal.throwIfAborted()
  signal.addEventListener('abort', () => destroyTrack(stream))
  return stream
}
