import type { CoursewareConfig } from '#common/courseware'
import type { PageStore } from '#platform/shell/page-bridge'

/** Stands in for the settings stores where there is no user-data folder. */
const nothing: PageStore = {
  path: '',
  size: 0,
  store: {},
  get: () => undefined,
  has: () => false,
  set() {},
  delete() {},
  clear() {},
  onDidChange: () => () => {},
}

/** The default settings store, which the main process and the class client read too. */
export const $localStore = globalThis.tavomiDesktop?.store('config') ?? nothing
const coursewareStore = globalThis.tavomiDesktop?.store('courseware') ?? nothing

type Fields = Record<string, unknown>

function merge(store: PageStore, key: string, fields: object): void {
  store.set(key, { ...(store.get(key) as Fields | undefined), ...fields })
}

export const storedSetting = ($localStore.get('setting') ?? {}) as Fields
/** The offline courseware as the last run has left it. */
export const storedCourseware = (coursewareStore.get('data') ?? {}) as Partial<CoursewareConfig>

/** Writes single fields of the settings record through and leaves the others as they are. */
export function saveSetting(fields: Fields): void {
  merge($localStore, 'setting', fields)
}

export function saveCourseware(fields: CoursewareConfig): void {
  merge(coursewareStore, 'data', fields)
}
