/*
 * Drives takeRecord through a refused login and then a good one, with something happening in
 * between, and checks which name and description end up in the VM and the store. Store, open work
 * and edits are the real ones; the page and the request are replaced.
 */
import { expect, test, vi } from 'vitest'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import type { Locales } from '../store/locales'
import { project } from '../store/project'
import { createIdeStore } from '../store/store'
import { setToken, token } from '../store/token'
import { createOpenWork } from './open-work'
import type { IdeSession } from './session'
import { followEdits } from './unsaved-edits'
import { takeRecord } from './work-record'

vi.mock('../page', () => ({ idePage: { projectInfo: {} }, hostPage: {} }))

// Each row has a title, what happens while the record is awaited, and the name and description
// expected at the end.
test.for<[string, (session: IdeSession) => void, (string | undefined)[]]>([
  ['it names the work', () => {}, ['登月', '飞到月亮上去']],
  [
    'a name typed meanwhile wins',
    ({ vm }: IdeSession) => vm.runtime.setProjectName('火星'),
    ['火星', '飞到月亮上去'],
  ],
  [
    'it says nothing of another work',
    ({ openWork }: IdeSession) => void openWork.change('6'),
    ['旧名', undefined],
  ],
])('a record may wait for a login: %s', async ([_, meanwhile, known]) => {
  const vm = new VirtualMachine()
  vm.runtime.setProjectName('旧名')
  const getProjectInfo = vi.fn(async ({ token }: { token: string }) => {
    // isLoginEnd looks at nothing but the status, so this plain object makes takeRecord wait for
    // another token.
    if (token === 'old') throw { status: 401 }
    return { project: { name: '登月', description: '飞到月亮上去' } }
  })
  const store = createIdeStore({ token, project }, { locales: {} as Locales, api: {} as never })
  const openWork = createOpenWork(store)
  openWork.change('5')
  const session = { vm, store, openWork, api: { getProjectInfo }, edits: followEdits(vm) }
  // Not awaited yet: takeRecord notes the open work and its name before it first waits, so what
  // `meanwhile` does counts as a later change.
  const taken = takeRecord(session as unknown as IdeSession, '5')
  meanwhile(session as unknown as IdeSession)
  for (const login of ['old', 'new']) {
    store.dispatch(setToken(login))
    await vi.waitFor(() => expect(getProjectInfo).toHaveBeenLastCalledWith({ id: '5', token: login }))
  }
  await taken
  expect([vm.runtime.getProjectName(), store.getState().scratchGui.project.sample?.description]).toEqual(
    known,
  )
})
