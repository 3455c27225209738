/*
 * Runs `createProjectLoad` with a real `createOpenWork` and a real emitter, while the VM's
 * download, the store and the page are fakes. Each test scripts how the download ends, then looks
 * at the id on the page, the sample in the store and the calls to the loading layer. Time is
 * faked, so the pauses between attempts cost nothing and can be measured.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Emitter } from '#common/emitter'
import { isCapturing } from '../mirror/capture'
import { createProjectLoad } from './load-new-project'
import { createOpenWork } from './open-work'
import type { IdeSession } from './session'

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory returns has to be hoisted as well.
 */
const page = vi.hoisted(() => {
  const synNewProjectLisener = vi.fn()
  const idePage = { projectInfo: { projectId: '' }, tavoIde: { listenerList: { synNewProjectLisener } } }
  return { idePage, synNewProjectLisener }
})
vi.mock('../page', () => page)
vi.mock('../mirror/capture')
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function setUp() {
  const vm = Object.assign(new Emitter(), { downloadProjectId: vi.fn<(url: string) => Promise<void>>() })
  const store = { dispatch: vi.fn() }
  const openWork = createOpenWork(store as unknown as IdeSession['store'])
  const handleLoading = vi.fn()
  const load = createProjectLoad({ vm, store, openWork, handleLoading } as unknown as IdeSession)
  // Ids and samples go through the same `dispatch`; this picks the last payload that carries a
  // sample, or undefined if none was set.
  const sample = () => store.dispatch.mock.calls.map(([{ payload }]) => payload).findLast(p => 'sample' in p)
  return { vm, openWork, handleLoading, load, sample }
}

test('three broken downloads are repeated, and the work’s id changes before the project opens', async () => {
  const { vm, openWork, handleLoading, load, sample } = setUp()
  openWork.change('5')
  let idAtOpening = ''
  vm.downloadProjectId.mockImplementation(async () => {
    // The running call is already counted here, so calls 1 to 3 throw and the fourth goes through.
    if (vm.downloadProjectId.mock.calls.length < 4) throw new Error('broken')
    vm.emit('RES_DOWN_LOAD_FINISHED')
    idAtOpening = page.idePage.projectInfo.projectId
  })
  const started = Date.now()
  const loaded = load('http://a/x.sb3', { classWork: true }, '8')
  await vi.runAllTimersAsync()
  await loaded
  // Three pauses of 500 ms lie between the four attempts.
  expect(Date.now() - started).toBe(1500)
  expect(idAtOpening).toBe('8')
  expect(sample()).toEqual({ sample: { classWork: true } })
  expect(handleLoading.mock.calls).toEqual([[true, '开始下载作品'], [true, '正在载入作品'], [false]])
})

test('after a download that stays broken the open work is what it was, and the next load may start', async () => {
  const { vm, openWork, handleLoading, load, sample } = setUp()
  openWork.change('5')
  // Each attempt announces its download and then fails, so the work is changed four times and must
  // still end up as "5".
  vm.downloadProjectId.mockImplementation(async () => {
    vm.emit('RES_DOWN_LOAD_FINISHED')
    throw new Error('broken')
  })
  // The expectation is attached before the timers run; otherwise the promise would reject with
  // nobody handling it.
  const failure = expect(load('http://a/x.sb3', { classWork: true })).rejects.toThrow('broken')
  await vi.runAllTimersAsync()
  await failure
  expect(vm.downloadProjectId).toHaveBeenCalledTimes(4)
  expect(page.idePage.projectInfo.projectId).toBe('5')
  expect(sample()).toBeUndefined()
  expect(handleLoading).toHaveBeenLastCalledWith(false)
  // Only a load that cleared its busy flag on failure lets this one through.
  vm.downloadProjectId.mockResolvedValue()
  await load('http://a/y.sb3')
})

test('who has waited a minute for nothing does not wait for three more', async () => {
  const { vm, load } = setUp()
  // No timer is advanced in this test, so a retry after a pause would leave it hanging.
  vm.downloadProjectId.mockRejectedValue(new DOMException('silence', 'TimeoutError'))
  await expect(load('http://a/x.sb3')).rejects.toThrow('silence')
  expect(vm.downloadProjectId).toHaveBeenCalledOnce()
})

test('a second load meanwhile is refused, though a mirroring host hears of it', async () => {
  const { vm, load } = setUp()
  vi.mocked(isCapturing).mockReturnValue(true)
  let finish = () => {}
  // The promise runs its function at once, so `finish` is the real resolver before the first load
  // begins.
  vm.downloadProjectId.mockReturnValue(new Promise(done => (finish = done)))
  const first = load('http://a/x.sb3')
  await expect(load('http://a/y.sb3')).rejects.toBe('pre project is loading, stop this project load:')
  expect(page.synNewProjectLisener).toHaveBeenLastCalledWith({ projectUrl: 'http://a/y.sb3' })
  finish()
  await first
  expect(vm.downloadProjectId).toHaveBeenCalledOnce()
})
