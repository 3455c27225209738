/** What the settings of the desktop application hold for the class client. */
export interface DesktopSetting {
  buttonMusic: boolean
  disableHardware: boolean
  acceleratedVideoDecode: boolean
  chooseAudioDeviceInfo: Partial<MediaDeviceInfo>
  chooseCameraDeviceInfo: Partial<MediaDeviceInfo>
  /** The last try to capture the screen has ended the application. */
  getScreenAbnormal?: boolean
}

/** Downloaded files of the courses; the portal writes it. */
export interface CoursewareConfig {
  complete: { id: number; success: string[] }[]
  errors: unknown[]
  queue: unknown[]
}

export function readSetting(): Partial<DesktopSetting> {
  return (globalThis.tavomiDesktop?.store('config').get('setting') as Partial<DesktopSetting>) ?? {}
}

/** Changes single fields and leaves the others to their owners. Outside the desktop application nothing is kept. */
export function saveSetting(fields: Partial<DesktopSetting>): void {
  globalThis.tavomiDesktop?.store('config').set('setting', { ...readSetting(), ...fields })
}

export function readCourseware(): CoursewareConfig {
  const stored = globalThis.tavomiDesktop?.store('courseware').get('data') as CoursewareConfig | undefined
  return stored ?? { complete: [], errors: [], queue: [] }
}
