// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { pageStore } from './page-store'
import { useRootStore } from './root'
import { useSettingStore } from './setting'

/** What the user-data folder holds. The portal reads the settings as soon as it loads. */
const stored = vi.hoisted(() => {
  const values: Record<string, unknown> = { setting: { buttonMusic: true } }
  const store = {
    get: (key: string) => values[key],
    set: (key: string, value: unknown) => (values[key] = value),
    delete: (key: string) => delete values[key],
  }
  Object.assign(globalThis, { tavomiDesktop: { store: () => store, facts: {} } })
  return values
})

beforeEach(() => setActivePinia(createPinia()))

test('settings take over what is stored, and write each change through beside the rest', () => {
  const setting = useSettingStore()
  setting.SETTING_INIT()
  expect(setting.globalSetting).toMatchObject({ buttonMusic: true, disableHardware: false })
  stored.setting = { ...(stored.setting as object), chooseCameraDeviceInfo: { deviceId: 'from the class' } }
  setting.SET_DISABLE_HARDWARE(true)
  expect(stored.setting).toEqual({
    buttonMusic: true,
    disableHardware: true,
    chooseCameraDeviceInfo: { deviceId: 'from the class' },
  })
})

test("another student's token first clears the stored record, and signing out clears it everywhere", () => {
  const root = useRootStore()
  const keep = () => {
    pageStore.set('user', { id: 1, has_guided: 1 })
    Object.assign(stored, { user: { id: 1 }, tlInfo: {} })
  }
  root.SET_TONKEN('first')
  keep()
  root.SET_TONKEN('first')
  root.setUser()
  expect(root.user).toEqual({ id: 1, has_guided: true, update_default_passwd: 0 })
  root.SET_TONKEN('second')
  expect([pageStore.get('user'), stored.user]).toEqual([undefined, undefined])
  keep()
  root.Logout()
  expect(root.user).toEqual({ has_guided: false, update_default_passwd: 0 })
  expect(root.token + localStorage.length).toBe('0')
  expect(Object.keys(stored)).toEqual(['setting'])
})
