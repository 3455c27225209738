import type { AgoraDeviceReport } from './device-report'

/** What the page knows of the device test. */
export interface DeviceTestFields {
  is_testing_devices: boolean
  /** It has been done once. */
  has_testing_devices: boolean
  temp_device_data: AgoraDeviceReport | null
  device_timer: ReturnType<typeof setInterval> | undefined
}

export function newDeviceTestFields(): DeviceTestFields {
  return {
    is_testing_devices: false,
    has_testing_devices: false,
    temp_device_data: null,
    device_timer: undefined,
  }
}
