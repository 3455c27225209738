import { onBeforeUnmount, ref, shallowRef } from 'vue'
import type { DeviceInfo } from '../school/settings'
import { type DeviceKind, listDevices } from './devices'

/** The devices to choose from while a component stands: it follows what the student plugs in, and keeps the choice. */
export function useDeviceList(kind: DeviceKind, stored: DeviceInfo) {
  const devices = ref<DeviceInfo[]>([])
  const chosen = shallowRef<DeviceInfo>()

  async function refresh(): Promise<void> {
    const found = await listDevices(kind, chosen.value?.label || stored.label)
    devices.value = found.devices
    chosen.value = found.chosen
  }
  navigator.mediaDevices?.addEventListener('devicechange', refresh)
  onBeforeUnmount(() => navigator.mediaDevices?.removeEventListener('devicechange', refresh))
  return { devices, chosen, refresh }
}
