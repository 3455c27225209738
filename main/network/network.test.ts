/*
 * Tests ping and sendZeros against HTTP servers on 127.0.0.1. The upload test keeps the form that
 * the server parsed and the progress steps that the sender told, and checks both against the size
 * sent.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { ping } from './ping'
import { sendZeros } from './speed-test-upload'

async function listen(server: ReturnType<typeof createServer>): Promise<string> {
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

test('a host that answers has a time, one that is away has none', async () => {
  const server = createServer()
  const address = await listen(server)
  expect(await ping(address)).toBeGreaterThan(0)
  server.close()
  expect(await ping(address)).toBeUndefined()
})

test('a form of zeros arrives whole, and tells how far it is', async () => {
  const forms: Promise<FormData>[] = []
  const server = createServer(async (request, response) => {
    const body = new Response(request as unknown as ReadableStream, {
      headers: { 'content-type': request.headers['content-type']! },
    })
    forms.push(body.formData())
    await forms[0]
    response.end()
  })
  const steps: number[] = []
  await sendZeros(await listen(server), {
    size: 200_000,
    fields: { token: 'abc' },
    progress: sent => steps.push(sent),
    signal: AbortSignal.timeout(10_000),
  })
  const form = await forms[0]!
  expect(form.get('token')).toBe('abc')
  expect((form.get('files') as File).size).toBe(200_000)
  // 200,000 bytes make three full pieces of 65,536, together 196,608, and a last one of 3,392.
  expect(steps).toEqual([65_536, 131_072, 196_608, 200_000])
  server.close()
})
