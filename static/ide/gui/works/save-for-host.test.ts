/*
 * Checks when a save of the host names the open work and covers the page. The upload is replaced
 * by one that answers id 9, while the open work is a real one, opened as 5. The mocked page then
 * shows the outcome: 9 was adopted, 5 was left alone.
 */
import { expect, test, vi } from 'vitest'
import { createOpenWork } from '../session/open-work'
import type { IdeSession } from '../session/session'
import { saveProjectOnProgress } from './save-for-host'
import type { SaveOptions } from './save-options'

const page = vi.hoisted(() => ({ idePage: { projectInfo: { projectId: '' } } }))
vi.mock('../page', () => page)
const saveProjectToServer = vi.fn(async (_session: IdeSession, _options: SaveOptions) => ({
  project: { id: 9, scratch_url: '', cover_url: '' },
}))
// The arrow reads the mock at the call: this factory runs while the imports load, before the
// constant above has its value.
vi.mock('./save-records', () => ({
  saveProjectToServer: (session: IdeSession, options: SaveOptions) => saveProjectToServer(session, options),
}))

function setUp() {
  const store = { dispatch: vi.fn() } as unknown as IdeSession['store']
  const openWork = createOpenWork(store)
  openWork.change('5')
  const handleLoading = vi.fn()
  const session = { store, openWork, handleLoading } as unknown as IdeSession
  return { session, handleLoading }
}

test.for([
  ['a work takes the id of its save', { type: 'NORMAL' }, { type: 'NORMAL' }, '9', true],
  [
    'class work that is handed in leaves the open work alone, and the layer of the next one that is loading',
    { type: 'COURSE_SUBMIT' },
    { type: 'COURSE_SUBMIT' },
    '5',
    false,
  ],
  ['without options', undefined, {}, '9', true],
] as const)('%s', async ([, options, sent, id, covers]) => {
  const { session, handleLoading } = setUp()
  await saveProjectOnProgress(session, options)
  expect(saveProjectToServer).toHaveBeenCalledWith(session, sent)
  expect(page.idePage.projectInfo.projectId).toBe(id)
  expect(handleLoading.mock.calls).toEqual(covers ? [[true, '正在导出作品'], [false]] : [])
})

test('a save that ends after another project was opened does not name it', async () => {
  const { session } = setUp()
  // Not awaited yet: the save has already noted work 5 as the open one, so its answer 9 comes to a
  // work that is no longer open.
  const saved = saveProjectOnProgress(session, {})
  session.openWork.change('')
  await saved
  expect(page.idePage.projectInfo.projectId).toBe('')
})
