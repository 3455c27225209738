import { createServer, type Server as HttpServer, type IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { FastifyInstance } from 'fastify'
import { Server, type Socket } from 'socket.io'
import { WebSocketServer } from 'ws'
import { isFromHere } from '#common/own-host'
import type { ServiceControl } from './control'
import { ServiceError } from './replies'

interface Entrance {
  path: string
  type: string
  /** Never listens: whatever belongs to its area is handed to it. */
  http: HttpServer
}

/** Hands the sockets of a path to the area that asks for them. */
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

  /**
   * A socket.io server. Areas can share a path: the `type` in the client's query tells them apart, and neither
   * hears the other's clients. Who a client is, the area asks `sessions`, with the token that the client sends.
   */
  io(path: string, type = ''): Server {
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
    this.#servers.push(server)
    return server
  }

  /** Answers every event of a socket.io client. What goes wrong meanwhile reaches the client as a refusal. */
  answer(socket: Socket, take: (event: string, data: never) => object): void {
    socket.onAny((event: string, data, answer?: (reply: object) => void) => {
      try {
        const reply = take(event, data as never)
        answer?.(reply)
      } catch (failure) {
        const refused = failure instanceof ServiceError
        if (!refused) this.control.errors.push(String((failure as Error).stack))
        answer?.(refused ? { code: 1, ...failure.body } : { code: 500, message: '服务器开小差了' })
      }
    })
  }

  /** A server of plain WebSockets. */
  ws(path: string): WebSocketServer {
    const entrance = { path, type: '', http: createServer() }
    this.#entrances.push(entrance)
    const server = new WebSocketServer({ server: entrance.http })
    return server.on('connection', connection => this.control.hold(path, connection))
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
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://service')
    const asked = searchParams.get('type') ?? ''
    return this.#entrances.find(({ path, type }) => path === pathname && type === asked)
  }
}
