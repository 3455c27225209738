import type { CoursewareConfig } from '#common/courseware'
import type { GlobalSetting } from '#common/school/settings'
import type { Student } from '#common/school/student'

export function readSetting(): Partial<GlobalSetting> {
  return (globalThis.tavomiDesktop?.store('config').get('setting') as Partial<GlobalSetting>) ?? {}
}

/** Changes single fields and leaves the others to their owners. Outside the desktop application nothing is kept. */
export function saveSetting(fields: Partial<GlobalSetting>): void {
  globalThis.tavomiDesktop?.store('config').set('setting', { ...readSetting(), ...fields })
}

/** Who is signed in on the home page, once that knows. */
export function portalStudent(): Student | undefined {
  return globalThis.tavomiDesktop?.store('config').get('user') as Student | undefined
}

export function readCourseware(): CoursewareConfig {
  const stored = globalThis.tavomiDesktop?.store('courseware').get('data') as CoursewareConfig | undefined
  return stored ?? { complete: [], errors: [], queue: [] }
}
