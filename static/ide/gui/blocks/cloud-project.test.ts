/*
 * Runs `beforeNew` without the right to fetch ids through four cases, on a mocked page and a
 * hand-made session.
 */
import { expect, test, vi } from 'vitest'
import { CloudProject } from './cloud-project'

/**
 * Hoisted because `vi.mock` moves above the imports, and its factory needs `page` by then.
 */
const page = vi.hoisted(() => ({
  idePage: { userInfo: { user_id: '', token: '' }, projectInfo: { projectId: '' } },
}))
vi.mock('../page', () => page)

// The second row starts without a student on the page but with a token, so the profile is fetched
// and its id '8' lets `make` run.
test.for([
  ['', undefined, '5', '未登陆！ 创建云变量请先登陆'],
  ['after a failure', '8', '5', undefined],
  ['7', undefined, '', '项目Id生成异常，请重试或者保存项目先'],
  ['7', undefined, '5', undefined],
] as const)('an editor that asks for no ids, student "%s", work "%s"', async ([user, id, work, told]) => {
  page.idePage.userInfo.user_id = id ? '' : user
  page.idePage.projectInfo.projectId = work
  const [customAlert, getProjectId, make, current] = [vi.fn(), vi.fn(), vi.fn(), {}]
  const session = {
    layers: { customAlert, handleLoading() {} },
    api: { getProjectId, getUserInfo: async () => ({ user: { id } }) },
    openWork: { current: () => current },
    store: { getState: () => ({ scratchGui: { token: id ? 'token' : '' } }) },
    vm: { runtime: { getCloudVarManager: () => ({ declareVariables() {} }) } },
  }
  await new CloudProject(session as never).beforeNew(make)
  expect(customAlert.mock.lastCall?.[0]).toBe(told)
  expect(make).toHaveBeenCalledTimes(told ? 0 : 1)
  expect(getProjectId).not.toHaveBeenCalled()
})
