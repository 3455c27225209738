import axios, { type InternalAxiosRequestConfig } from 'axios'
import { expect, test, vi } from 'vitest'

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
  const grant = { host: 'http://h', dir: '', callback: '', accessid: '', policy: '', signature: '' }
  for (const size of [5000, 6_000_000])
    await postForm(grant, new Blob([new Uint8Array(size)]), { ending: '.csp' })
  const [small, large] = send.mock.calls.map(([{ timeout }]) => timeout!)
  expect(small).toBeLessThan(70_000)
  expect(large).toBeGreaterThan(600_000)
})
