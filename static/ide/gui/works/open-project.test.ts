import { beforeEach, expect, test, vi } from 'vitest'
import { createOpenWork } from '../session/open-work'
import type { IdeSession } from '../session/session'
import { newProject } from './open-project'
import { openProjectFile } from './project-file'

const synNewProjectLisener = vi.hoisted(() => vi.fn())
const page = vi.hoisted(() => ({
  idePage: { projectInfo: { projectId: '' }, tavoIde: { listenerList: { synNewProjectLisener } } },
}))
vi.mock('../page', () => page)
const capture = vi.hoisted(() => ({ isCaptureing: vi.fn(() => false), captureEvent() {} }))
vi.mock('../capture', () => capture)
vi.stubGlobal('history', { replaceState: vi.fn() })

const store = { dispatch: vi.fn() } as unknown as IdeSession['store']
const openWork = createOpenWork(store)
const idsWhileLoading: string[] = []
const file = new Blob(['file'])
const saveProjectSb3 = vi.fn(async () => file)
const vm = {
  loadProject: vi.fn(async () => void idsWhileLoading.push(page.idePage.projectInfo.projectId)),
  saveProjectSb3,
}
const session = { vm, store, openWork, handleLoading: vi.fn() } as unknown as IdeSession

beforeEach(() => {
  vi.clearAllMocks()
  idsWhileLoading.splice(0)
  openWork.change('5')
})

test.for([
  ['an empty project', () => newProject(session, vi.fn())],
  ['a file', () => openProjectFile(session, file as File, vi.fn())],
] as const)('the VM reads %s as a new work', async ([, open]) => {
  await open()
  expect(idsWhileLoading).toEqual([''])
  expect(synNewProjectLisener).not.toHaveBeenCalled()
})

test('a host that mirrors the page gets the project of a file, and the program runs on', async () => {
  capture.isCaptureing.mockReturnValue(true)
  await openProjectFile(session, file as File, vi.fn())
  expect(synNewProjectLisener.mock.calls).toEqual([[{ projectData: file }]])
  expect(saveProjectSb3).toHaveBeenCalledWith({ auto: true })
})
