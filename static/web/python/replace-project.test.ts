// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { classKeys } from '../class-window/class-keys'
import { $Ajax } from '../shell/server-api'
import { box, boxQueue } from '../shell/services/message-box'
import { useRootStore } from '../shell/stores/root'
import { newProject } from './load-requests'
import { projectOwner, unsavedMark } from './project-notes'
import { usePythonProject } from './project-store'
import { leaveOthersProject, load } from './replace-project'

const { postForm, kept } = vi.hoisted(() => ({
  postForm: vi.fn(),
  kept: { items: new Map<string, unknown>(), full: false },
}))
vi.mock('#platform/storage/post-form', () => ({ postForm }))
vi.mock('../shell/services/offline-store', () => ({
  createOfflineStore: () => ({
    async setItem(key: string, value: unknown) {
      if (kept.full) throw new DOMException('', 'QuotaExceededError')
      kept.items.set(key, value)
    },
    removeItem: async (key: string) => void kept.items.delete(key),
    entries: async () => [...kept.items],
  }),
}))

const notes = Object.assign(new Map<string, unknown>(), { path: 'python.json' })
const replace = vi.fn(async () => {})
const grant = vi.spyOn($Ajax, 'OssAuth')
/** Names of the works that have reached the service. */
let saved: string[]

beforeEach(() => {
  vi.clearAllMocks()
  notes.clear()
  Object.assign(kept, { items: new Map(), full: false })
  saved = []
  setActivePinia(createPinia())
  const disk = {
    load: async () => true,
    pack: async () => new Uint8Array(),
    replace,
    writeConfig: async () => {},
    create: async () => {},
    scan: async () => ({ entries: [], missing: false }),
  }
  const capabilities = { pythonProject: disk, python: { endPrograms: async () => {} } }
  vi.stubGlobal('tavomiDesktop', { capabilities, store: () => notes })
  useRootStore().$patch({ token: 'secret', user: { id: 7 } })
  grant.mockResolvedValue({ code: 0, data: {} } as never)
  postForm.mockImplementation(async (_grant, _file, { callback }) => {
    const { project, op_type } = callback('')
    const name = decodeURI(project.name)
    if (name === '坏的.csp') throw new Error('refused')
    saved.push(`${name} ${op_type}`)
    return { reply: {} }
  })
})

const leave = (title: string) => {
  usePythonProject().config.projectName = title
  unsavedMark.write('1')
  return load(newProject)
}

test('one work that is always refused keeps no other from being saved', async () => {
  await leave('坏的')
  await leave('好的')
  await expect.poll(() => saved).toEqual(['好的.csp 1'])
  expect(kept.items.size).toBe(1)
})

test('a work whose answer was lost is saved once', async () => {
  vi.useFakeTimers()
  const address = 'http://h/7.csp'
  postForm.mockImplementationOnce(async (_grant, _file, { callback }) => {
    saved.push(callback(address).projects_url)
    throw new Error('Network Error')
  })
  const works = vi
    .spyOn($Ajax, 'GetProjects')
    .mockResolvedValue({ projects: [{ scratch_url: address }] } as never)
  await leave('迷宫')
  await vi.advanceTimersByTimeAsync(20_000)
  expect([saved, works.mock.calls.length, kept.items.size]).toEqual([[address], 1, 0])
  vi.useRealTimers()
})

test('a work that another window is just saving is left to that, unless it is still there afterwards', async () => {
  vi.useFakeTimers()
  let isFree = false
  const request = (_name: string, _options: object, run: (lock: object | null) => unknown) =>
    run(isFree ? {} : null)
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
  await leave('迷宫')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(saved).toEqual([])
  isFree = true
  await vi.advanceTimersByTimeAsync(20_000)
  expect([saved, kept.items.size]).toEqual([['迷宫.csp 1'], 0])
  Reflect.deleteProperty(navigator, 'locks')
  vi.useRealTimers()
})

test('a work that is refused each time is sent less and less often, however many projects open', async () => {
  vi.useFakeTimers()
  const sendings = async (seconds: number) => {
    postForm.mockClear()
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    return postForm.mock.calls.length
  }
  postForm.mockRejectedValue({ status: 203, data: '' })
  await leave('迷宫')
  await load(newProject)
  expect(await sendings(3600)).toBeLessThan(12)
  expect(await sendings(3600)).toBe(6)
  // Without an answer it may be the line, which comes back.
  postForm.mockRejectedValue(new Error('Network Error'))
  await sendings(600)
  expect(await sendings(60)).toBe(3)
  vi.useRealTimers()
})

test('what was made without a login waits for one, and the service is not asked', async () => {
  vi.useFakeTimers()
  useRootStore().token = ''
  await leave('迷宫')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(grant).not.toHaveBeenCalled()
  // The workspace by itself does not know whose it is.
  useRootStore().$patch(root => Object.assign(root, { token: 'secret', user: {} }))
  vi.spyOn($Ajax, 'GetProfile').mockResolvedValue({ user: { id: 7 } } as never)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(saved).toEqual(['迷宫.csp 1'])
  vi.useRealTimers()
})

test('without room on the computer a work goes to the service before another opens, or the child decides', async () => {
  kept.full = true
  expect([await leave('迷宫'), saved]).toEqual([true, ['迷宫.csp 1']])
  grant.mockRejectedValue(new Error('Network Error'))
  for (const [answer, opens] of [
    ['cancel', false],
    ['confirm', true],
  ] as const) {
    replace.mockClear()
    const opened = leave('迷宫')
    await expect.poll(() => box.value.visible).toBe(true)
    expect([box.value.request?.title, replace.mock.calls.length]).toEqual(['作品还没有保存', 0])
    boxQueue[answer]()
    expect([await opened, replace.mock.calls.length]).toEqual([opens, opens ? 1 : 0])
  }
})

test('a task that is open in class begins anew when another student has used the computer meanwhile', async () => {
  classKeys.ownTask.write('5')
  projectOwner.write('7')
  await leaveOthersProject()
  expect([classKeys.ownTask.read(), replace.mock.calls.length]).toEqual(['5', 0])
  projectOwner.write('8')
  await leaveOthersProject()
  expect([classKeys.ownTask.read(), replace.mock.calls.length, projectOwner.read()]).toEqual([
    undefined,
    1,
    '7',
  ])
})
