import { beforeEach, expect, test, vi } from 'vitest'
import { createOpenWork } from '../session/open-work'
import type { IdeSession } from '../session/session'
import { inItsPlace, newProject, resetProject } from './open-project'
import { openProjectFile } from './project-file'

const synNewProjectLisener = vi.hoisted(() => vi.fn())
/**
 * vi.mock factories run before the imports, so what they use has to come from vi.hoisted.
 */
const page = vi.hoisted(() => ({
  hostPage: { async tavoIdeReplaces(_open: () => Promise<void>) {} },
  idePage: { projectInfo: { projectId: '' }, tavoIde: { listenerList: { synNewProjectLisener } } },
}))
vi.mock('../page', () => page)
const capture = vi.hoisted(() => ({ isCapturing: vi.fn(() => false), forgetWaiting() {} }))
vi.mock('../mirror/capture', () => capture)
vi.stubGlobal('history', { replaceState: vi.fn() })

const store = { dispatch: vi.fn() } as unknown as IdeSession['store']
const openWork = createOpenWork(store)
const idsWhileLoading: string[] = []
const file = new File(['file'], '作品.sb3')
const saveProjectSb3 = vi.fn(async () => file)
const vm = {
  loadProject: vi.fn(async () => void idsWhileLoading.push(page.idePage.projectInfo.projectId)),
  saveProjectSb3,
  showProjectName() {},
  runtime: { getProjectName: () => '' },
}
const edits = { reset: async () => {} }
const session = { vm, store, openWork, edits, handleLoading: vi.fn() } as unknown as IdeSession

// This clears the calls but not the return values: isCapturing stays true for the tests after the
// one that sets it. Each test starts with work 5 open, so an empty id can only come from the
// opening.
beforeEach(() => {
  vi.clearAllMocks()
  idsWhileLoading.splice(0)
  openWork.change('5')
})

test.for([
  ['an empty project', () => newProject(session, vi.fn())],
  ['a file', () => openProjectFile(session, file, vi.fn())],
] as const)('the VM reads %s as a new work', async ([, open]) => {
  await open()
  expect(idsWhileLoading).toEqual([''])
  expect(synNewProjectLisener).not.toHaveBeenCalled()
})

test.for([
  ['an empty project', () => newProject(session, vi.fn())],
  ['a file', () => openProjectFile(session, file, vi.fn())],
  ['the project as it was', () => resetProject(session, vi.fn())],
] as const)('a host that mirrors the page gets %s, and the program runs on', async ([, open]) => {
  capture.isCapturing.mockReturnValue(true)
  await open()
  expect(synNewProjectLisener.mock.calls).toEqual([[{ projectData: file }]])
  expect(saveProjectSb3).toHaveBeenCalledWith({ auto: true })
})

test('the cover goes with the opening, and leaves that of the next save alone', async () => {
  const handleLoading = vi.mocked(session.handleLoading)
  await inItsPlace(session, async () => {})
  expect(handleLoading, 'a project that stays').toHaveBeenLastCalledWith(false)
  // This host opens the project, which takes the cover away, and then starts a save with a cover
  // of its own. The opening's second uncover, after the host is done, must leave that one
  // standing.
  page.hostPage.tavoIdeReplaces = async open => {
    await open()
    expect(handleLoading).toHaveBeenLastCalledWith(false)
    session.handleLoading(true, '作品保存中')
  }
  await inItsPlace(session, async () => {})
  expect(handleLoading).toHaveBeenLastCalledWith(true, '作品保存中')
})
