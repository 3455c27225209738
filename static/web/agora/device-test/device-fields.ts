import type { AgoraDeviceReport } from './device-report'

/** What the page knows of the device test. The names are ours. */
export interface DeviceTestFields {
  is_testing_devices: boolean
  /** It has been done once. */
  has_testing_devices: boolean
  /** The class server has been asked how the lesson stands, and has not answered yet. */
  awaits_status: boolean
  temp_device_data: AgoraDeviceReport | null
  device_timer: ReturnType<typeof setInterval> | undefined
}

export function newDeviceTestFields(): DeviceTestFields {
  return {
    is_testing_devices: false,
    has_testing_devices: false,
    awaits_status: false,
    temp_device_data: null,
    device_timer: undefined,
  }
}
