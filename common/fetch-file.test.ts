/*
 * Runs `fetchFile` against a local server to show that its limit counts the silence between bytes,
 * not the whole download.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { fetchFile } from './fetch-file'

test('a slow download comes to its end, a silent one fails', async () => {
  const server = createServer((request, reply) => {
    // `/slow` sends 1 byte and then 12 more, 100 ms apart: 13 in over 1000 ms. The other path
    // stops after 2 and never ends its reply.
    let left = request.url === '/slow' ? 12 : 1
    reply.write('a')
    const timer = setInterval(() => {
      if (left--) reply.write('a')
      else if (request.url === '/slow') reply.end()
      else clearInterval(timer)
    }, 100)
    reply.on('close', () => clearInterval(timer))
  }).listen(0)
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const [slow, silent] = await Promise.allSettled(
    ['/slow', '/silent'].map(path => fetchFile(address + path, 1000, () => {})),
  )
  expect(slow).toMatchObject({ value: { length: 13 } })
  expect(silent).toMatchObject({ reason: { name: 'TimeoutError' } })
  server.close()
})
