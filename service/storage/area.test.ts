/*
 * Runs the whole service on a temporary folder and stores objects over HTTP in both ways it
 * offers: direct requests with a temporary token, and a signed form. The first test shows that
 * another student can neither overwrite an object nor finish an upload onto it. The second sends
 * one valid form and four altered ones, and follows the valid one through its callback to the
 * stored bytes.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { areas } from '../areas'
import { type Service, startService } from '../core/service'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-storage-'))
let service: Service
let token: string
beforeAll(async () => {
  // All areas are needed, because a finished form upload calls /works/saved, which the storage
  // area does not serve itself.
  service = await startService({ folder, areas })
  token = service.control.sessions.start(service.control.areas.account.first.id)
})
afterAll(async () => {
  await service.close()
  rmSync(folder, { recursive: true })
})

/**
 * Takes the form's fields in order and gives back those to send, so a case can alter a value or
 * the order.
 */
type Change = (fields: [string, string | Blob][]) => [string, string | Blob][]
const put =
  (name: string, value: string): Change =>
  fields =>
    fields.map(([own, content]) => [own, own === name ? value : content])

test('a stored object is changed by its owner alone', async () => {
  // Every call starts a session for the student and trades it for a storage token, which later
  // requests carry instead of the session's.
  const grant = async (student: number) => {
    const reply = await fetch(`${service.origin}/ossmgr/api/oss/common_auth_sts`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', token: service.control.sessions.start(student) },
      body: JSON.stringify({ bz_id: 1004 }),
    })
    return (await reply.json()).data.token as string
  }
  const [owner, other] = [await grant(7), await grant(8)]
  // Gives the status and, where the answer starts an upload in parts, its id; otherwise the second
  // item is undefined.
  const send = async (method: string, path: string, token: string, body = 'PK') => {
    const headers = { 'x-oss-security-token': token, 'content-type': 'text/plain' }
    const reply = await fetch(`${service.origin}/storage/${path}`, { method, headers, body })
    return [reply.status, /<UploadId>(.*?)</.exec(await reply.text())?.[1]] as const
  }
  expect(await send('PUT', 'projects/7.sb3', owner)).toEqual([200, undefined])
  expect(await send('PUT', 'projects/7.sb3', other, 'x')).toEqual([403, undefined])
  expect(await send('POST', 'projects/7.sb3?uploads', other)).toEqual([403, undefined])
  // The other student gets a valid upload under a key of their own, so that the refusal further
  // down can only come from the key it is completed on.
  const [, id] = await send('POST', 'projects/8.sb3?uploads', other)
  expect(await send('PUT', `projects/8.sb3?partNumber=1&uploadId=${id}`, other, 'x')).toEqual([
    200,
    undefined,
  ])
  expect(await send('POST', `projects/7.sb3?uploadId=${id}`, other)).toEqual([403, undefined])
  expect(String(await service.control.areas.storage.read('projects/7.sb3'))).toBe('PK')
  expect(await send('PUT', 'projects/7.sb3', owner, 'PK2')).toEqual([200, undefined])
})

// The changed key fails because the grant for 2000 covers python/ only; a changed policy or
// signature no longer match each other; with the file in front, the last field is the key.
test.each<[string, number, Change]>([
  ['as it was granted', 200, fields => fields],
  ['with another key', 403, put('key', 'projects/a.csp')],
  ['with another policy', 403, put('policy', btoa('{"expiration":"2999-01-01"}'))],
  ['with another signature', 403, put('signature', 'x')],
  ['with the file in front', 400, fields => [fields.at(-1)!, ...fields.slice(0, -1)]],
])('a form %s: %i', async (_name, status, change) => {
  // The session token travels in the body here, not in a header.
  const { data } = await fetch(`${service.origin}/ossmgr/api/oss/auth`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ bz_id: 2000, token }),
  }).then(reply => reply.json())
  const callbackBody = JSON.stringify({
    project: { name: encodeURI('迷宫.csp') },
    token,
    op_type: 1,
    projects_url: `${data.host}/python/1.csp`,
    project_subordinate: 1,
  })
  const callback = { callbackUrl: data.callback, callbackBody, callbackBodyType: 'application/json' }
  const form = new FormData()
  for (const [name, value] of change([
    ['OSSAccessKeyId', data.accessid],
    ['policy', data.policy],
    ['signature', data.signature],
    ['callback', Buffer.from(JSON.stringify(callback)).toString('base64')],
    ['key', `${data.dir}1.csp`],
    ['file', new Blob(['PK'])],
  ]))
    form.append(name, value)
  const reply = await fetch(data.host, { method: 'POST', body: form })
  expect(reply.status).toBe(status)
  if (status !== 200) return
  // This is the callback's own answer, handed on by the storage, with the name decoded again.
  expect(await reply.json()).toMatchObject({ project: { name: '迷宫.csp', project_subordinate: 1 } })
  expect(await fetch(`${data.host}/python/1.csp`).then(stored => stored.text())).toBe('PK')
})
