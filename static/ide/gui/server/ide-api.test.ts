/*
 * Runs the real `createIdeApi` over an HTTP client made of mocks, once for each environment, and
 * reads the addresses back from the recorded calls, the live form first.
 */
import { expect, test, vi } from 'vitest'
import { createIdeApi } from './ide-api'
import type { IdeHttp } from './ide-http'

test('development paths go through the gateway; the stars have an address of their own', () => {
  const http = { get: vi.fn(), post: vi.fn(), delete: vi.fn() }
  for (const isDev of [false, true]) {
    const api = createIdeApi(http as unknown as IdeHttp, 'http://stars', isDev)
    void api.getProjectId({ token: 'T', type: 1 })
    void api.deleteMaterial({ id: 7, token: 'T' })
    void api.grantIntegrals({
      add_user_id_list: [1],
      role_type: 12,
      relation_id: 42,
      relation_type_id: 1,
      request_id: 'homework-9',
    })
  }
  expect(http.get.mock.calls.map(([path]) => path)).toEqual([
    'project/gen_id',
    'student/student/project/gen_id',
  ])
  // The id fills `:id` in the path, and the argument still goes along whole as the query.
  expect(http.delete.mock.calls).toEqual([
    ['materials/7', { id: 7, token: 'T' }],
    ['scratch-server/student/materials/7', { id: 7, token: 'T' }],
  ])
  expect(http.post.mock.calls.map(([path]) => path)).toEqual(['http://stars', 'http://stars'])
})
