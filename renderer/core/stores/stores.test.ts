// @vitest-environment jsdom
import { defineStore, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { $Ajax } from '../api/ajax'
import { $http, useSession } from '../api/http'
import { $msgBox } from '../feedback/msg-box'
import { $attendClassReminder, reminder } from '../lesson-reminder/reminder'
import { createStores } from './create-stores'
import { pageStore } from './page-store'
import { useRootStore } from './root'
import { useSeriesStore } from './series'
import { useSettingStore } from './setting'

/** What the user-data folder holds. The portal reads the settings as soon as it loads. */
const stored = vi.hoisted(() => {
  // The hoisted block runs before the imports, so the desktop global is there when the modules
  // load. The tests share this one object and nothing resets it between them: each finds what the
  // earlier ones have left.
  const values: Record<string, unknown> = { setting: { buttonMusic: true } }
  const store = {
    get: (key: string) => values[key],
    set: (key: string, value: unknown) => (values[key] = value),
    delete: (key: string) => delete values[key],
  }
  Object.assign(globalThis, { tavomiDesktop: { store: () => store, facts: {} } })
  return values
})

beforeEach(() => {
  const pinia = createStores()
  // Pinia holds plugins back until an app uses it. Without this line, stores made in the tests
  // would lack what such plugins add.
  createApp({}).use(pinia)
  setActivePinia(pinia)
})

test('settings take over what is stored, and write each change through beside the rest', () => {
  const setting = useSettingStore()
  setting.init()
  expect(setting.globalSetting).toMatchObject({ buttonMusic: true, disableHardware: false })
  // The camera is stored behind the store's back, after init has read the settings. A save that
  // wrote the store's whole record would lose it; save hands on the changed fields alone.
  stored.setting = { ...(stored.setting as object), chooseCameraDeviceInfo: { deviceId: 'from the class' } }
  setting.save({ disableHardware: true })
  expect(stored.setting).toEqual({
    buttonMusic: true,
    disableHardware: true,
    chooseCameraDeviceInfo: { deviceId: 'from the class' },
  })
})

test("another student's token first clears the stored record, and signing out clears it everywhere", () => {
  const root = useRootStore()
  // Fills both places that hold a student's record, the page storage and the desktop's. Each
  // clearing below needs it again, or the checks would pass on places that were empty anyway.
  const keep = () => {
    pageStore.set('user', { id: 1, has_guided: 1 })
    Object.assign(stored, { user: { id: 1 }, tlInfo: {} })
  }
  root.setToken('first')
  keep()
  root.setToken('first')
  // Called without a record, it takes the one kept in the page storage. That is still there
  // because the same token came again; has_guided turns from 1 into true, and the missing password
  // field becomes 0.
  root.setUser()
  expect(root.user).toEqual({ id: 1, has_guided: true, update_default_passwd: 0 })
  root.setToken('second')
  expect([pageStore.get('user'), stored.user]).toEqual([undefined, undefined])
  keep()
  root.logOut()
  expect(root.user).toEqual({ has_guided: false, update_default_passwd: 0 })
  // Joins the token and the count of stored items into one string: '0' can only come from an empty
  // token followed by a count of zero.
  expect(root.token + localStorage.length).toBe('0')
  expect(Object.keys(stored)).toEqual(['setting'])
})

test('when the student leaves, every store forgets, and keeps only what belongs to the computer', () => {
  const root = useRootStore()
  const series = useSeriesStore()
  // This store is defined here and named nowhere else, so forgetting must reach stores that nobody
  // has listed.
  const newcomer = defineStore('newcomer', { state: () => ({ works: [] as string[] }) })()
  newcomer.works.push('a')
  // The function handed to expect creates the store when called. A setup store has no state
  // function from which its first values could be made again, so it is refused at creation, not at
  // sign-out.
  expect(defineStore('setup', () => ({ works: ref([]) }))).toThrow('could not forget')
  root.checkUpdateFlag = true
  root.integrals = 5
  series.currentLesson = { id: 1, book_time: '2026-01-01 19:00:00' } as never
  const courseware = {
    queue: [],
    errors: [],
    complete: [{ id: 1, queue: [], errors: [], success: ['a.png'] }],
  }
  series.coursewareConfig = courseware
  reminder.visible = true
  root.logOut()
  expect([root.integrals, newcomer.works, reminder.visible]).toEqual([0, [], false])
  // The lesson returns to null, while the downloads survive because the series store names
  // coursewareConfig in its `keeps`.
  expect(series.$state).toMatchObject({ currentLesson: null, coursewareConfig: courseware })
  expect(root.checkUpdateFlag).toBe(true)
})

test('answers that come after signing out show and store nothing', async () => {
  const root = useRootStore()
  const series = useSeriesStore()
  useSession($http, { token: () => root.token, expired: () => {} })
  const lesson = { id: 1, book_time: '2026-01-01 19:00:00', course: { id: 1, title: 'a' } }
  // One body answers all three requests: the reminder finds the lesson in it, the profile its
  // user, and the series their list.
  const data = { code: 0, user: { id: 1 }, study_schedule: lesson, data: [{ title: 'a' }] }
  const asked = vi.fn()
  let answer = () => {}
  const left = new Promise<void>(done => (answer = done))
  // The adapter stands in for the network and holds each request until answer() is called, so the
  // test decides when the replies come.
  $http.defaults.adapter = async config => {
    asked()
    await left
    return { status: 200, data, statusText: '', headers: {}, config }
  }
  root.setToken('first')
  const answers = [$attendClassReminder.startPolling(), root.loadProfile(), series.loadSeries()]
  // All three requests must be under way before the student signs out; otherwise the test would
  // not show what happens to late answers.
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(3))
  root.logOut()
  answer()
  // The late requests may be refused or end quietly. Both are fine here; what counts is that
  // nothing is shown or kept.
  await Promise.allSettled(answers)
  expect([reminder.visible, root.user.id, pageStore.get('user')]).toEqual([false, undefined, undefined])
  expect(series.seriesList).toEqual([])
})

test('a save starts from what another device has changed, and without an answer from what is known', async () => {
  const root = useRootStore()
  const profile = vi.spyOn($Ajax, 'GetProfile')
  const answer = (nickname: string) => profile.mockResolvedValueOnce({ user: { id: 1, nickname } } as never)
  root.setToken('first')
  answer('小米')
  await root.loadProfile()
  answer('大米')
  expect(await root.newestStudent()).toMatchObject({ nickname: '大米' })
  // A failed question falls back to the newest known record, the one from the answer before, and
  // opens no message box.
  profile.mockRejectedValueOnce(new Error('Network Error'))
  expect(await root.newestStudent()).toMatchObject({ nickname: '大米' })
  expect($msgBox.view.value.visible).toBe(false)
  const late = root.newestStudent()
  // The token changes while the question is open, so the caller must get a refusal, not a record
  // that belongs to someone else.
  root.setToken('second')
  await expect(late).rejects.toThrow()
})

test('who waits for one student never gets the next', async () => {
  const root = useRootStore()
  let leave = (_reason: Error) => {}
  // The executor runs at once, so `leave` already refuses this promise when the next line uses it.
  const late = new Promise<never>((_, refuse) => (leave = refuse))
  const profile = vi.spyOn($Ajax, 'GetProfile').mockReturnValueOnce(late)
  root.setToken('first')
  const first = root.student()
  root.setToken('second')
  profile.mockResolvedValue({ user: { id: 2 } } as never)
  await root.loadProfile()
  // The first student's request fails only after the second student is known. The one who waited
  // must still be refused and not be handed id 2.
  leave(new Error('The student has left'))
  await expect(first).rejects.toThrow()
  expect(await root.student()).toMatchObject({ id: 2 })
})
