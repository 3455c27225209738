import { createServer, type Server as HttpServer, type IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { FastifyInstance } from 'fastify'
import { Server, type Socket } from 'socket.io'
import { type WebSocket, WebSocketServer } from 'ws'
import { isFromHere } from '#common/own-host'
import type { ServiceControl } from './control'
import { ServiceError } from './replies'

interface Entrance {
  path: string
  type: string
  /** Never listens: whatever belongs to its area is handed to it. */
  http: HttpServer
}

/** Answers an event of a client. What it throws reaches the client as a refusal. */
type Answers = (event: string, data: never) => object

interface Clients {
  /** Areas can share a path: the `type` in the client's query tells them apart, and neither hears the other's. */
  type?: string
  /** Whether somebody with this entry may come in; everybody may where it is left out. */
  admits?(entry: Record<string, unknown>): boolean
  /** Somebody is there. */
  enter(socket: Socket): Answers
}

/**
 * Hands the sockets of a path to the area that asks for them. Areas get clients from here alone, one call for each
 * arrival and each frame: whatever goes wrong there concerns that client.
 */
export class Sockets {
  readonly #entrances: Entrance[] = []
  readonly #servers: Server[] = []
  #closed = false

  constructor(
    readonly app: FastifyInstance,
    readonly control: ServiceControl,
  ) {
    app.server.on('upgrade', (request, connection, head) => void this.#upgrade(request, connection, head))
  }

  /** A socket.io server. */
  io(path: string, { type = '', admits, enter }: Clients): Server {
    const entrance = { path: `${path}/`, type, http: createServer() }
    if (!this.#entrances.some(other => other.path === entrance.path)) this.#takePolls(entrance.path)
    this.#entrances.push(entrance)
    const server = new Server(entrance.http, {
      path,
      serveClient: false,
      // Projects travel here.
      maxHttpBufferSize: 256 * 1024 * 1024,
    })
    server.engine.on('connection', connection => this.control.hold(path, connection))
    this.control.dismissals.push({ path, dismiss: () => server.disconnectSockets(true) })
    if (admits)
      server.use(({ handshake }, next) => {
        const isAdmitted = this.#guard(() => admits(handshake.auth))
        next(isAdmitted ? undefined : new Error('登录已失效，请重新登录'))
      })
    server.on('connection', socket => {
      const answers = this.#guard(() => enter(socket))
      if (!answers) return void socket.disconnect(true)
      socket.onAny((event: string, ...values: unknown[]) => {
        const answer =
          typeof values.at(-1) === 'function' ? (values.pop() as (reply: object) => void) : undefined
        const reply = this.#guard(() => answers(event, values[0] as never), refusalOf)
        answer?.(reply!)
      })
    })
    this.#servers.push(server)
    return server
  }

  /** A server of plain WebSockets. `enter` gives what takes the frames of a client. */
  ws(path: string, enter: (socket: WebSocket) => (frame: string) => void): void {
    const entrance = { path, type: '', http: createServer() }
    this.#entrances.push(entrance)
    new WebSocketServer({ server: entrance.http }).on('connection', connection => {
      this.control.hold(path, connection)
      // A frame that is none at all: the connection ends by itself.
      connection.on('error', () => {})
      const take = this.#guard(() => enter(connection))
      if (!take) return connection.terminate()
      connection.on('message', data => this.#guard(() => take(String(data))))
    })
  }

  #guard<Value, Refusal = undefined>(
    work: () => Value,
    refuse?: (failure: unknown) => Refusal,
  ): Value | Refusal | undefined {
    try {
      return work()
    } catch (failure) {
      if (!(failure instanceof ServiceError)) this.control.errors.push(String((failure as Error).stack))
      return refuse?.(failure)
    }
  }

  async close(): Promise<void> {
    this.#closed = true
    this.control.drop()
    await Promise.all(this.#servers.map(server => server.close()))
  }

  /** A socket.io client that gets no WebSocket makes requests instead, whose bodies socket.io reads itself. */
  #takePolls(path: string): void {
    this.app.register(async polls => {
      polls.removeAllContentTypeParsers()
      polls.addContentTypeParser('*', (_request, _body, done) => done(null))
      polls.all(path, async ({ raw }, reply) => {
        reply.hijack()
        const entrance = this.#entranceFor(raw)
        if (entrance) entrance.http.emit('request', raw, reply.raw)
        else reply.raw.writeHead(404).end()
      })
    })
  }

  async #upgrade(request: IncomingMessage, connection: Duplex, head: Buffer): Promise<void> {
    connection.on('error', () => connection.destroy())
    const entrance = isFromHere(request.headers) && this.#entranceFor(request)
    if (entrance && (await this.control.admits(entrance.path)) && !this.#closed)
      entrance.http.emit('upgrade', request, connection, head)
    else connection.destroy()
  }

  #entranceFor(request: IncomingMessage): Entrance | undefined {
    const address = request.url ?? '/'
    if (!URL.canParse(address, 'http://service')) return
    const { pathname, searchParams } = new URL(address, 'http://service')
    const asked = searchParams.get('type') ?? ''
    return this.#entrances.find(({ path, type }) => path === pathname && type === asked)
  }
}

function refusalOf(failure: unknown): object {
  if (failure instanceof ServiceError) return { code: 1, ...failure.body }
  return { code: 500, message: '服务器开小差了' }
}
