/*
 * Checks how `methodsOf` turns the caller's fields into address, options or body, and that it
 * rejects replies without the proof field. Stub verbs record their arguments in place of axios.
 */
import type { AxiosInstance } from 'axios'
import { expect, test } from 'vitest'
import { get, methodsOf, patch, post, remove } from './endpoints'

test('the path takes its parts out of the options, and the body keeps them', async () => {
  const sent: unknown[] = []
  const verb = (name: string) => async (address: string, given: unknown) => {
    sent.push([name, address, given])
    return { data: name }
  }
  const http = { get: verb('get'), delete: verb('delete'), patch: verb('patch') } as unknown as AxiosInstance
  const ajax = methodsOf(
    { List: get('/works'), Remove: remove('/works/{id}'), Save: patch<string>('/works/{id}') },
    http,
    { params: {} },
  )
  await ajax.List()
  // The slash is encoded, so the id stays one segment of the path. `id` is then dropped from the
  // options, while `timeout` joins the defaults.
  await ajax.Remove({ id: 'a/b', timeout: 5 })
  expect(await ajax.Save({ id: 7, name: 'x' })).toBe('patch')
  expect(sent).toEqual([
    ['get', '/works', { params: {} }],
    ['delete', '/works/a%2Fb', { params: {}, timeout: 5 }],
    ['patch', '/works/7', { id: 7, name: 'x' }],
  ])
})

// `Object` turns '' and null into objects without `token`, so they fail like the empty record.
test.each([{}, '', null])('a record without what every answer has is none: %j', async data => {
  const http = { post: async () => ({ data }) } as unknown as AxiosInstance
  const { LogIn } = methodsOf({ LogIn: post<{ token: string }>('/login', 'token') }, http)
  await expect(LogIn()).rejects.toThrow('Network Error')
})
