/*
 * Checks what `saveProjectOnProgress` hands to the product's save, and whether the id in the reply
 * reaches the page. The open work is real and starts as "5", while the service is a fake that
 * answers 9 each time, so the id on the page tells whether the reply was adopted.
 */
import { expect, test, vi } from 'vitest'
import { createOpenWork } from './open-work'
import { type SaveOptions, saveProjectOnProgress } from './save'
import type { IdeSession } from './session'

const page = vi.hoisted(() => ({ idePage: { projectInfo: { projectId: '' } } }))
vi.mock('../page', () => page)

function setUp(isHomeworkMode = false) {
  const gui = { mode: { isHomeworkMode } }
  const store = { dispatch: vi.fn(), getState: () => ({ scratchGui: gui }) } as unknown as IdeSession['store']
  const openWork = createOpenWork(store)
  openWork.change('5')
  const saveProjectToServer = vi.fn(async (_session: IdeSession, _options: SaveOptions) => ({
    project: { id: 9, scratch_url: '', cover_url: '' },
  }))
  const handleLoading = vi.fn()
  const product = { saveProjectToServer }
  const session = { store, openWork, handleLoading, product, homeworkId: '42' } as unknown as IdeSession
  return { session, saveProjectToServer, handleLoading }
}

// Each row holds a title, homework mode, the options given, the options expected at the service,
// the id on the page afterwards, and whether the layer is shown. The 9 of the reply arrives as "9"
// because `adopt` turns it into a string.
test.for([
  ['a work takes the id of its save', false, { type: 'NORMAL' }, { type: 'NORMAL' }, '9', true],
  [
    'class work that is handed in leaves the open work alone',
    false,
    { type: 'COURSE_SUBMIT' },
    { type: 'COURSE_SUBMIT' },
    '5',
    false,
  ],
  ['without options', false, undefined, {}, '9', true],
  ['without options, for a homework', true, undefined, { type: 'HOMEWORK', relation_id: '42' }, '9', true],
] as const)('%s', async ([, homework, options, sent, id, layer]) => {
  const { session, saveProjectToServer, handleLoading } = setUp(homework)
  await saveProjectOnProgress(session, options)
  expect(saveProjectToServer).toHaveBeenCalledWith(session, sent)
  expect(page.idePage.projectInfo.projectId).toBe(id)
  expect(handleLoading.mock.calls).toEqual([[layer, '正在导出作品'], [false]])
})

test('a save that ends after another project was opened does not name it', async () => {
  const { session } = setUp()
  // Not awaited yet: the project has to change while the save is still under way.
  const saved = saveProjectOnProgress(session, {})
  // This puts another work object in place. `adopt` compares objects, not ids, so the reply for
  // the former work is ignored.
  session.openWork.change('')
  await saved
  expect(page.idePage.projectInfo.projectId).toBe('')
})
