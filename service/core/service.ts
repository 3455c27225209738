import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import multipart from '@fastify/multipart'
import fastify, { type FastifyInstance, type FastifyRequest } from 'fastify'
import { isFromHere } from '#common/own-host'
import { ServiceControl } from './control'
import { ServiceError } from './replies'
import { Sessions } from './sessions'
import { RecordFields } from './shared-records'
import { Signatures } from './signatures'
import { Sockets } from './sockets'
import { Store } from './store'

/** What an area gets to register its routes and keep its records. No area knows another's tables. */
export interface AreaContext {
  app: FastifyInstance
  store: Store
  control: ServiceControl
  sessions: Sessions
  signatures: Signatures
  /** Where areas put fields of theirs into records that another one sends. */
  fields: RecordFields
  /** Where an area gets its sockets. */
  sockets: Sockets
  /** The service's own clock, in milliseconds; tests set it. */
  now(): number
  /** Id of the signed-in student; answers 401 when the request carries no valid token. */
  student(request: FastifyRequest): number
  /** Folder of the built pages, for what the school's web site serves. */
  pages: string
}

/** One subject of the service. Paths, and the fields of what comes and goes, are spelled so by the real one. */
export interface Area {
  name: string
  register(context: AreaContext): void | Promise<void>
}

export interface ServiceOptions {
  /** Everything that the service keeps lies here. */
  folder: string
  /** 0 chooses a free one. */
  port?: number
  areas: Area[]
  /** Folder of the built pages. */
  pages?: string
}

export interface Service {
  origin: string
  control: ServiceControl
  close(): Promise<void>
}

export async function startService({
  folder,
  port = 0,
  areas,
  pages = '',
}: ServiceOptions): Promise<Service> {
  // First of all: a second service on this port ends here, before it touches the files of the first.
  const server = createServer({ requestTimeout: 0, keepAliveTimeout: 72_000 }).listen(port, '127.0.0.1')
  await once(server, 'listening')
  const address = server.address() as AddressInfo
  // What children have sent and made is nothing for other accounts of this computer.
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const store = new Store(folder)
  const sessions = new Sessions(store)
  const control = new ServiceControl(sessions)
  let open = () => {}
  const isOpen = new Promise<void>(done => (open = done))
  const app = fastify({
    serverFactory: answer =>
      server.on('request', async (request, reply) => {
        await isOpen
        answer(request, reply)
      }),
    bodyLimit: 256 * 1024 * 1024,
    // Clients name the same endpoints behind different version prefixes.
    rewriteUrl: request => (request.url ?? '/').replace(/^\/(api\/)?v1(?=\/)/, ''),
  })
  await app.register(multipart, { attachFieldsToBody: true, limits: { fileSize: 256 * 1024 * 1024 } })
  app.removeContentTypeParser('text/plain')
  app.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, body, done) => done(null, body))
  app.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(String(body)))),
  )
  app.addHook('onRequest', async request => {
    if (!isFromHere(request.headers)) throw new ServiceError(403, '只有这台电脑上的页面可以使用这个服务')
  })
  app.addHook('preHandler', async (request, reply) => {
    control.note(request)
    await control.interfere(request, reply)
  })
  app.addHook('onSend', async (request, reply, payload) => {
    try {
      store.flush()
    } catch (error) {
      // What is confirmed outlives a killed service. Who only reads, or is refused anyway, gets the answer.
      if (request.method !== 'GET' && reply.statusCode < 400) throw error
    }
    return control.slowDown(request, reply, payload)
  })
  app.setErrorHandler((error, _request, reply) => {
    if (error instanceof ServiceError) return reply.code(error.status).send(error.body)
    const status = (error as { statusCode?: number }).statusCode ?? 500
    const text = error instanceof Error ? error.message : String(error)
    if (status >= 500) control.errors.push(error instanceof Error ? (error.stack ?? text) : text)
    return reply.code(status).send({ error: text, message: text })
  })
  const sockets = new Sockets(app, control)
  const context: AreaContext = {
    app,
    store,
    control,
    sessions,
    signatures: new Signatures(store, () => control.now()),
    fields: new RecordFields(),
    sockets,
    now: () => control.now(),
    pages,
    student(request) {
      const id = sessions.studentOf(tokenOf(request))
      if (id === undefined) throw new ServiceError(401, '登录已失效，请重新登录')
      return id
    },
  }
  for (const area of areas) await area.register(context)
  await app.ready()
  open()
  return {
    origin: `http://127.0.0.1:${address.port}`,
    control,
    async close() {
      control.release()
      await sockets.close()
      server.close()
      server.closeAllConnections()
      await app.close()
      store.flush()
    },
  }
}

/** Clients put the token into the header, the query or the body, as a form field too. */
function tokenOf(request: FastifyRequest): string {
  const query = request.query as Record<string, unknown> | undefined
  const body = request.body as Record<string, unknown> | undefined
  const field = body?.token as { value?: unknown } | string | undefined
  const token = request.headers.token || query?.token || (typeof field === 'object' ? field?.value : field)
  return typeof token === 'string' ? token : ''
}
