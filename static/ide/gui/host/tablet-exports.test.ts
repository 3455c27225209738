// @vitest-environment jsdom
import '#common/forgiving-storage'
import { expect, test, vi } from 'vitest'
import { isCapturing } from '../mirror/capture'
import { idePage } from '../page'
import type { IdeSession } from '../session/session'
import { installTabletExports } from './tablet-exports'

vi.mock('../works/save-records', () => ({
  saveProjectToServer: async (
    _session: unknown,
    { onUploadProgress }: { onUploadProgress(stage: number, value: number): void },
  ) => {
    onUploadProgress(1, 0)
    return { project: { id: 9 } }
  },
}))

type Export = (succeed: unknown, fail: unknown, argument?: unknown) => void

function setUp() {
  const exports: Record<string, Export> = {}
  idePage.tavomi = { exports }
  const saveProjectSb3 = vi.fn(async (_options?: object) => new Blob(['project']))
  const handleLoading = vi.fn()
  const loadNewProject = vi.fn(async (_address: string) => {})
  const names = ['exportProject', 'exportProjectCover', 'exportSaveProjectOnProgress', 'exportIdeVersion']
  const mirroring = ['exportStartCapture', 'exportStopCapture', 'exportSetCaptureInterval']
  const session = {
    vm: { saveProjectSb3, getProjectCover: async () => Promise.reject(new Error('vm.renderer is null')) },
    product: {
      version: '3.37',
      mirroredState: { vmRun: { atStart: true, read: () => false } },
      tabletExports: [
        ...names,
        ...mirroring,
        'exportCacheProject',
        'exportloadCachedProject',
        'exportloadProjectData',
      ],
    },
    store: { getState: () => ({ scratchGui: {} }) },
    openWork: { current: () => ({}), adopt() {} },
    handleLoading,
    loadNewProject,
  } as unknown as IdeSession
  installTabletExports(session)

  /** Everything that the app hears until the call is over. */
  const call = async (name: string, argument?: unknown, answers = 1) => {
    const heard: unknown[][] = []
    const hear =
      (how: string) =>
      (...values: unknown[]) =>
        void heard.push([how, ...values])
    exports[name]!(hear('ok'), hear('failed'), argument)
    await vi.waitFor(() => expect(heard).toHaveLength(answers))
    return heard
  }
  return { call, saveProjectSb3, handleLoading, loadNewProject, exports }
}

const file = `data:application/octet-stream;base64,${btoa('project')}`

test('the tablet app reads, saves and asks', async () => {
  const { call, saveProjectSb3, exports } = setUp()
  expect(await call('exportProject', ['{"noRes":true}'])).toEqual([['ok', file]])
  expect(saveProjectSb3).toHaveBeenLastCalledWith({ noRes: true })
  vi.spyOn(console, 'log').mockReturnValue()
  expect(await call('exportProject', ['no json'])).toEqual([['ok', file]])
  expect(saveProjectSb3).toHaveBeenLastCalledWith(undefined)
  expect(await call('exportProjectCover')).toEqual([['failed', -1, 'vm.renderer is null']])
  expect(await call('exportIdeVersion')).toEqual([['ok', '3.37']])
  expect(await call('exportSaveProjectOnProgress', 'null', 2)).toEqual([
    ['ok', 1, 0],
    ['ok', 5, { project: { id: 9 } }],
  ])
  expect(() => exports.exportSaveProjectOnProgress!(vi.fn(), vi.fn(), 'no json')).toThrow()
})

test('a kept project opens once', async () => {
  URL.createObjectURL = () => 'blob:x'
  URL.revokeObjectURL = vi.fn()
  const { call, loadNewProject, handleLoading } = setUp()
  expect(await call('exportCacheProject')).toEqual([['ok', 'cachedProject sucess']])
  loadNewProject.mockRejectedValueOnce(new Error('damaged'))
  expect(await call('exportloadCachedProject')).toEqual([['failed', 'load poject exception']])
  expect(await call('exportloadCachedProject')).toEqual([['ok', 'load project success']])
  expect(await call('exportloadCachedProject')).toEqual([['failed', 'load poject exception']])
  expect(await call('exportloadProjectData', file)).toEqual([['ok', 'load project success']])
  expect(await call('exportloadProjectData', 'no file')).toEqual([['failed', 'load poject exception']])
  expect(loadNewProject).toHaveBeenCalledTimes(3)
  expect(handleLoading).toHaveBeenLastCalledWith(false)
})

test('a project that is too large for the storage opens all the same, and once, too', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const { call, saveProjectSb3, loadNewProject } = setUp()
  const opened: string[] = []
  URL.createObjectURL = project => `blob:${(project as Blob).size}`
  loadNewProject.mockImplementation(async address => void opened.push(address))
  expect(await call('exportCacheProject')).toEqual([['ok', 'cachedProject sucess']])
  const size = 6_000_000
  saveProjectSb3.mockResolvedValueOnce(new Blob([new Uint8Array(size)]))
  expect(await call('exportCacheProject')).toEqual([['ok', 'cachedProject sucess']])
  expect(await call('exportloadCachedProject')).toEqual([['ok', 'load project success']])
  expect(await call('exportloadCachedProject')).toEqual([['failed', 'load poject exception']])
  expect(opened).toEqual([`blob:${size}`])
})

test('the tablet app gets the project first, and then every change', async () => {
  const { call, saveProjectSb3 } = setUp()
  const eventCallback = vi.fn()
  idePage.tavomi!.UIManager = { eventCallback }
  saveProjectSb3.mockRejectedValueOnce(new Error('damaged'))
  expect(await call('exportStartCapture')).toEqual([['failed']])
  expect(await call('exportStartCapture', { timeInterval: 100 })).toEqual([['ok', file]])
  const first = { eventType: 'updateGui', data: { vmRun: false }, id: expect.any(String) }
  await vi.waitFor(() => expect(eventCallback.mock.calls).toEqual([[first]]))
  expect(await call('exportSetCaptureInterval', { timeInterval: 50 })).toEqual([['ok']])
  expect(await call('exportStopCapture')).toEqual([['ok']])
  expect(isCapturing()).toBe(false)
})
