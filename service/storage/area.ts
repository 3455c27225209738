/*
 * Serves an object store over HTTP and keeps the objects in a folder below the service's own. A
 * student first asks for a grant: either a temporary token for direct requests or a signed policy
 * for a form. Writes then pass two checks, the grant and the claim on the key, before any bytes
 * are stored, while reads need no grant. A finished upload ends in one shared step, which calls
 * the address that the upload names and hands its answer back to the client.
 */
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import type { FastifyReply, FastifyRequest } from 'fastify'
import { ok, refusal } from '../core/replies'
import type { Area } from '../core/service'
import { type FormGrants, formGrants, type UploadForm } from './form-grants'
import { etag, Objects } from './objects-on-disk'

declare module '../core/control' {
  interface AreaControls {
    storage: Objects
  }
}

/** For each kind of upload, by its business id: where its objects go and who is told of a finished one. */
const kinds: Record<number, { dir: string; callback: string }> = {
  1004: { dir: 'projects/', callback: '/works/saved' },
  1007: { dir: 'recordings/', callback: '' },
  2000: { dir: 'python/', callback: '/works/saved' },
  2001: { dir: 'robot/', callback: '/works/saved' },
}

/**
 * Looked up by the ending of the key; other endings are sent as plain bytes.
 */
const types: Record<string, string> = {
  // The covers of works are JPEG files with this ending.
  png: 'image/jpeg',
  jpg: 'image/jpeg',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
}

/**
 * Code and message in the order that refuse takes them, so that it can be spread into the call.
 */
const taken = ['AccessDenied', 'The key belongs to somebody else.'] as const

/** Object storage as its browser client speaks it: single objects, uploads in parts, callbacks. */
export const storage: Area = {
  name: 'storage',
  register({ app, store, control, student }) {
    const objects = new Objects(join(store.folder, 'objects'))
    control.areas.storage = objects
    /** Students by the token of their temporary credentials. */
    const owners = new Map<string, number>()

    /** Where the kind of upload that is asked for goes, with whole addresses. */
    function placeFor({ body, headers }: FastifyRequest) {
      const kind = kinds[Number((body as { bz_id?: unknown }).bz_id)]
      if (!kind) throw refusal(1, '不支持的文件类型')
      const { dir, callback } = kind
      // Addresses are built from the host that the client used, so they work under whatever name
      // or port it reached the service.
      const origin = `http://${headers.host}`
      // An empty callback stays empty instead of becoming the bare origin: 1007 gives '', while
      // 2000 gives the origin followed by /works/saved.
      return { host: `${origin}/storage`, dir, callback: callback && origin + callback }
    }

    for (const path of ['/ossmgr/api/oss/common_auth_sts', '/student/common_auth_sts'])
      app.post(path, async request => {
        const owner = student(request)
        const place = placeFor(request)
        const token = randomBytes(18).toString('base64url')
        // Kept in memory only, so after a restart clients must ask for new credentials.
        owners.set(token, owner)
        return ok({
          accessKey: 'local',
          asscessSecret: randomBytes(18).toString('base64url'),
          token,
          bucket: 'works',
          endpoint: 'oss-local',
          ...place,
        })
      })

    const grants: FormGrants = formGrants(() => control.now())
    app.post('/ossmgr/api/oss/auth', async request => {
      const owner = student(request)
      const place = placeFor(request)
      // The policy is bound to the directory of this kind: one given for 2000 admits only keys
      // that start with python/.
      return ok({ ...place, ...grants.give(owner, place.dir) })
    })

    /** A form from a page: its fields first, the file last. */
    app.post<{ Body: UploadForm }>('/storage', async ({ body, headers }, reply) => {
      // A field that the form lacks reads as an empty text, so the checks below need no case for
      // it.
      const text = (name: keyof UploadForm) => String(body[name]?.value ?? '')
      // The body's keys stand in the order in which the fields came, so the last one tells whether
      // the file closed the form.
      if (!body.file || Object.keys(body).at(-1) !== 'file')
        return refuse(reply, 400, 'InvalidArgument', 'The file must be the last field of the form.')
      const owner = grants.check(text)
      if (typeof owner !== 'number') return refuse(reply, 403, ...owner)
      // Claimed only after the policy has been checked, so that a refused form never touches the
      // ownership of a key.
      if (!objects.claim(text('key'), owner)) return refuse(reply, 403, ...taken)
      await objects.write(text('key'), await body.file.toBuffer())
      return deliver(headers.host, text('callback'), reply)
    })

    // A scope of its own keeps the parser and the hook below away from the routes outside, such as
    // the form above, which needs its multipart body.
    app.register(async scope => {
      // Every body is an object's bytes here, whatever its type says.
      scope.removeAllContentTypeParsers()
      scope.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, body, done) => done(null, body))

      // Runs before every writing route of this scope, parts and completions included, so the
      // handlers can rely on a claimed key. Returning the sent reply keeps the handler from
      // running.
      scope.addHook('preHandler', async (request, reply) => {
        if (request.method === 'GET' || request.method === 'HEAD') return
        const owner = owners.get(String(request.headers['x-oss-security-token']))
        if (owner === undefined)
          return refuse(reply, 403, 'InvalidAccessKeyId', 'The credentials are not valid.')
        if (!objects.claim(keyOf(request), owner)) return refuse(reply, 403, ...taken)
      })

      scope.get('/storage/*', async (request, reply) => {
        const key = keyOf(request)
        const content = await objects.read(key)
        if (!content) return refuse(reply, 404, 'NoSuchKey', 'The specified key does not exist.')
        // A stored page or SVG that is opened directly in a browser runs no scripts and does not
        // count as part of this origin.
        reply.header('content-security-policy', 'sandbox')
        return reply.type(types[key.split('.').pop()!] ?? 'application/octet-stream').send(content)
      })

      scope.put('/storage/*', async (request, reply) => {
        const { partNumber, uploadId } = request.query as Record<string, string | undefined>
        const content = request.body as Buffer
        reply.header('etag', etag(content))
        // A part is only collected under its upload id: nothing is written to the key and no
        // callback goes out until the upload is completed.
        if (uploadId) {
          if (objects.addPart(uploadId, Number(partNumber), content)) return reply.send()
          return refuse(reply, 404, 'NoSuchUpload', 'The specified upload does not exist.')
        }
        await objects.write(keyOf(request), content)
        return deliver(request.headers.host, callbackOf(request), reply)
      })

      scope.post('/storage/*', async (request, reply) => {
        const { uploads, uploadId } = request.query as Record<string, string | undefined>
        const key = keyOf(request)
        // The client sends ?uploads without a value, which is read as an empty string, so a test
        // for truth would miss it.
        if (uploads !== undefined) {
          const fields = `<Bucket>works</Bucket><Key>${key}</Key><UploadId>${objects.begin()}</UploadId>`
          return xml(reply, `<InitiateMultipartUploadResult>${fields}</InitiateMultipartUploadResult>`)
        }
        // Joins the parts into the object at this key; when that gives false, nothing is delivered
        // and the client gets the 404 below.
        if (uploadId && (await objects.complete(uploadId, key)))
          return deliver(request.headers.host, callbackOf(request), reply)
        return refuse(reply, 404, 'NoSuchUpload', 'The specified upload does not exist.')
      })
    })

    /** Tells the receiver that the upload names, and answers with what it says. */
    async function deliver(host: string | undefined, record: string, reply: FastifyReply) {
      // Without a callback the upload ends with an empty successful answer.
      if (!record) return reply.send()
      const { callbackUrl, callbackBody, callbackBodyType } = JSON.parse(
        Buffer.from(record, 'base64').toString(),
      )
      const origin = `http://${host}`
      if (new URL(callbackUrl).origin !== origin)
        return refuse(reply, 400, 'InvalidArgument', 'The callback address is not allowed.')
      const answer = await fetch(callbackUrl, {
        method: 'POST',
        headers: { 'content-type': callbackBodyType ?? 'application/x-www-form-urlencoded' },
        body: callbackBody,
      })
      const text = await answer.text()
      // The upload itself has succeeded, so the status remains in the 2xx range and the error code
      // in the body tells of the failed callback.
      if (!answer.ok) return refuse(reply, 203, 'CallbackFailed', `Response status: ${answer.status}.`)
      return reply.type('application/json').send(text)
    }
  },
}

function callbackOf({ headers }: FastifyRequest): string {
  return String(headers['x-oss-callback'] ?? '')
}

function keyOf(request: FastifyRequest): string {
  return (request.params as { '*': string })['*']
}

function xml(reply: FastifyReply, content: string) {
  return reply.type('application/xml').send(`<?xml version="1.0" encoding="UTF-8"?>\n${content}`)
}

function refuse(reply: FastifyReply, status: number, code: string, message: string) {
  return xml(reply.code(status), `<Error><Code>${code}</Code><Message>${message}</Message></Error>`)
}
