/*
 * Checks `postForm` first with an axios adapter that sends nothing and keeps the configuration,
 * then over HTTP against a local server whose status the test changes. Both tests import the
 * module only after they have set the adapter.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import axios, { type InternalAxiosRequestConfig } from 'axios'
import { expect, test, vi } from 'vitest'

const grant = { host: 'http://h', dir: '', callback: '', accessid: '', policy: '', signature: '' }

test('a small form fails soon when nobody answers, a large one has its time on a slow line', async () => {
  const send = vi.fn(async (config: InternalAxiosRequestConfig) => ({
    data: {},
    status: 200,
    statusText: '',
    headers: {},
    config,
  }))
  axios.defaults.adapter = send
  const { postForm } = await import('./post-form')
  for (const size of [5000, 6_000_000])
    await postForm(grant, new Blob([new Uint8Array(size)]), { ending: '.csp' })
  // The time allowed has to grow with the file: under 70 seconds for 5000 bytes, over 600 for 6
  // MB.
  const [small, large] = send.mock.calls.map(([{ timeout }]) => timeout!)
  expect(small).toBeLessThan(70_000)
  expect(large).toBeGreaterThan(600_000)
})

test('a file whose record the service has not taken is not stored', async () => {
  // Otherwise the import below would return the module that was loaded under the other adapter.
  vi.resetModules()
  axios.defaults.adapter = 'http'
  const { postForm } = await import('./post-form')
  let status = 200
  const storage = createServer((request, reply) => {
    // The body has to be read off, or `end` would not come and the form would get no reply.
    request.resume().on('end', () => reply.writeHead(status).end())
  }).listen(0, '127.0.0.1')
  await vi.waitFor(() => expect(storage.listening).toBe(true))
  const host = `http://127.0.0.1:${(storage.address() as AddressInfo).port}`
  const send = () => postForm({ ...grant, host }, new Blob(['1']), { ending: '.csp' })
  await send()
  // 203 is in the 2xx range, which axios takes for success by default, yet the form must fail with
  // it.
  status = 203
  await expect(send()).rejects.toMatchObject({ status })
  storage.close()
})
