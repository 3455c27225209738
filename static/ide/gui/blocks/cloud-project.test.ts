import { expect, test, vi } from 'vitest'
import { CloudProject } from './cloud-project'

const page = vi.hoisted(() => ({ idePage: { userInfo: { user_id: '' }, projectInfo: { projectId: '' } } }))
vi.mock('../page', () => page)

test.for([
  ['', '5', '未登陆！ 创建云变量请先登陆'],
  ['7', '', '项目Id生成异常，请重试或者保存项目先'],
  ['7', '5', undefined],
] as const)('an editor that asks for no ids, student "%s", work "%s"', async ([user, work, told]) => {
  page.idePage.userInfo.user_id = user
  page.idePage.projectInfo.projectId = work
  const [customAlert, getProjectId, make, current] = [vi.fn(), vi.fn(), vi.fn(), {}]
  const session = { layers: { customAlert }, api: { getProjectId }, openWork: { current: () => current } }
  await new CloudProject(session as never).beforeNew(make)
  expect(customAlert.mock.lastCall?.[0]).toBe(told)
  expect(make).toHaveBeenCalledTimes(told ? 0 : 1)
  expect(getProjectId).not.toHaveBeenCalled()
})
