/*
 * Uploads from a browser page to the service's storage while requests are made to fail, and
 * compares what the page reports with what the service received. The credentials are fetched here
 * and handed into the page, where connectStorage does the work. The uploads share one project
 * record, whose id comes from the first.
 */
import type { StorageCredentials } from '#platform/storage/connect'
import { expect, test } from '#test/harness/test'

declare const connectStorage: typeof import('#platform/storage/connect').connect

test('an upload goes on after a broken part, and its record arrives once', async ({ service, open }) => {
  const token = service.control.sessions.start(1001)
  const reply = await fetch(`${service.origin}/ossmgr/api/oss/common_auth_sts`, {
    method: 'POST',
    headers: { token, 'content-type': 'application/json' },
    body: JSON.stringify({ bz_id: 1004 }),
  })
  const credentials: StorageCredentials = (await reply.json()).data
  const page = await open('test/pages/storage.html', { errorsExpected: true })
  await page.waitForFunction('globalThis.connectStorage')

  // The size doubles as the file's name, so requests can be told apart by size in the service's
  // log. A failed upload gives an undefined id instead of throwing.
  const upload = (size: number, id: string | number, op_type: number) =>
    page.evaluate(
      async (to, bytes, record) => {
        const client = await connectStorage(to)
        const key = `${to.dir}${bytes}.sb3`
        const failures: string[] = []
        const body = JSON.stringify({ ...record, scratch_url: `${to.host}/${key}` })
        const saved = await client
          .upload<{ project: { id: number } }>(
            key,
            Promise.resolve(new Blob([new Uint8Array(bytes).fill(7)])),
            {
              mime: 'application/zip',
              callback: async () => ({ url: to.callback, body, contentType: 'application/json' }),
              // Errors lose their message in JSON, as it is not enumerable; String(error) adds it.
              onFailure: error => failures.push(JSON.stringify({ ...error, text: String(error) })),
            },
          )
          .catch(() => undefined)
        return { id: saved?.project.id, failures }
      },
      credentials,
      size,
      {
        token,
        op_type,
        project: { id, name: encodeURI('我的飞船🚀'), type: 'NORMAL', status: 'DRAFT' },
      } as const,
    )

  const small = await upload(1000, '', 1)
  // Some requests must pass first, so that the break comes when part 1 is already stored and need
  // not be sent again.
  const end = service.control.disturb(/^\/storage\/projects\/1400000/, { cut: true, times: 1, after: 3 })
  const large = await upload(1_400_000, small.id!, 2)
  end()
  const sentFirst = (key: string) =>
    service.control.received(`/storage/${key}`).filter(({ query }) => query.partNumber === '1').length
  expect(large).toEqual({ id: small.id, failures: [expect.any(String)] })
  expect(large.failures[0]).not.toContain(credentials.asscessSecret)
  expect(sentFirst('projects/1400000'), 'the first part was sent once').toBe(1)
  expect((await service.control.areas.storage.read('projects/1400000.sb3'))?.length).toBe(1_400_000)
  // The array's length counts too: two uploads have left a single record.
  expect(service.control.areas.works.works).toMatchObject([{ id: small.id, name: '我的飞船🚀' }])

  // A storage that has started anew no longer knows the upload.
  service.control.disturb(/^\/storage\/projects\/1300000/, { status: 404, times: 1, after: 2 })
  expect(await upload(1_300_000, small.id!, 2)).toEqual({ id: small.id, failures: [expect.any(String)] })
  // Part 1 went out once before the 404 and once in the new upload.
  expect(sentFirst('projects/1300000'), 'all parts were sent again').toBe(2)

  service.control.disturb('/storage/', { status: 503, body: '' })
  const down = await upload(1_400_000, small.id!, 2)
  expect(down.id).toBeUndefined()
  // With the storage down throughout, four failures are reported before the upload gives up.
  expect(down.failures).toHaveLength(4)
})
