/** What the student's system says about a microphone or a camera. */
export interface DeviceInfo {
  deviceId?: string
  groupId?: string
  label?: string
  kind?: string
}

export interface GpuDevice {
  deviceString: string
  driverVersion: string
}

/**
 * Lasting settings of the desktop application, stored under these names. Its main process reads them at its start,
 * class windows when they open.
 */
export interface GlobalSetting {
  buttonMusic: boolean
  disableHardware: boolean
  acceleratedVideoDecode: boolean
  chooseAudioDeviceInfo: DeviceInfo
  chooseCameraDeviceInfo: DeviceInfo
  /** Capturing the screen is held to be unsafe here; absent until it was tried. */
  getScreenAbnormal?: boolean
  gpuDriverVersion: GpuDevice[]
}
