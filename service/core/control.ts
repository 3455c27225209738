import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { Sessions } from './sessions'

export interface ReceivedRequest {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, unknown>
  body: unknown
}

export interface Interference {
  /** Answer with this status and body instead of the area's own. */
  status?: number
  body?: unknown
  /** Content type of that body, where it is no record. */
  type?: string
  /** Break the connection. */
  cut?: boolean
  /** Wait before the answer, in milliseconds; `Infinity`: until the interference is taken back. */
  delay?: number
  /** After so many requests it ends by itself. */
  times?: number
  /** Send the answer no faster than this. */
  bytesPerSecond?: number
  /** Break the connection after so many bytes of the answer. */
  breakAfter?: number
  /** So many requests pass undisturbed first. */
  after?: number
}

interface Closable {
  close(): void
  once(event: 'close', listener: () => void): unknown
}

interface Rule extends Interference {
  path: string | RegExp
  ended: Promise<void>
  end(): void
}

/** What single areas offer to tests; each adds its own entry here, from its own folder. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface AreaControls {}

/** What tests, and people by command-line options, do to the service: its clock, its failures, its sessions. */
export class ServiceControl {
  readonly areas = {} as AreaControls
  readonly requests: ReceivedRequest[] = []
  /** Off where nobody reads them: the bodies of saved works would pile up in memory. */
  keepsRequests = true
  /** Stacks of everything that went wrong inside the service itself. */
  readonly errors: string[] = []
  /** How the clients of each path are sent away. */
  readonly dismissals: { path: string; dismiss(): void }[] = []
  #rules: Rule[] = []
  #offset = 0
  readonly #slowed = new WeakMap<FastifyRequest, Rule>()
  /** The open sockets, with their paths. */
  readonly #sockets = new Map<Closable, string>()

  constructor(readonly sessions: Sessions) {}

  now(): number {
    return Date.now() + this.#offset
  }

  /** The service's clock runs so many milliseconds ahead of the computer's. */
  setClockOffset(milliseconds: number): void {
    this.#offset = milliseconds
  }

  /** Requests whose path contains the text or matches, oldest first. */
  received(path: string | RegExp): ReceivedRequest[] {
    return this.requests.filter(request => matches(path, request.path))
  }

  /** Disturbs the requests to a path, and its new sockets, until the returned function is called. */
  disturb(path: string | RegExp, interference: Interference): () => void {
    let end = () => {}
    const ended = new Promise<void>(done => (end = done))
    const rule: Rule = { ...interference, path, ended, end }
    this.#rules.push(rule)
    return () => this.#remove(rule)
  }

  release(): void {
    for (const rule of this.#rules) this.#remove(rule)
  }

  #remove(rule: Rule): void {
    this.#rules = this.#rules.filter(other => other !== rule)
    rule.end()
  }

  note(request: FastifyRequest): void {
    if (!this.keepsRequests) return
    this.requests.push({
      method: request.method,
      path: request.url.split('?')[0]!,
      query: request.query as Record<string, string>,
      headers: request.headers,
      body: request.body,
    })
  }

  /** Closes the open sockets of a path, as a lost connection does. `disturb` with `cut` refuses new ones. */
  drop(path: string | RegExp = ''): void {
    for (const [socket, own] of this.#sockets) if (matches(path, own)) socket.close()
  }

  /** Ends them in the service's own name, as before it starts anew: a client's library does not come back by itself. */
  sendAway(path: string | RegExp): void {
    for (const { path: own, dismiss } of this.dismissals) if (matches(path, own)) dismiss()
  }

  /** Keeps an open socket within reach of `drop`. */
  hold(path: string, socket: Closable): void {
    this.#sockets.set(socket, path)
    socket.once('close', () => this.#sockets.delete(socket))
  }

  /** Whether a new socket of this path may open; the answer can take its time. */
  async admits(path: string): Promise<boolean> {
    const rule = await this.#disturbance(path)
    return !rule?.cut && rule?.status === undefined
  }

  /** The disturbance that is due for a path, after its delay. */
  async #disturbance(path: string): Promise<Rule | undefined> {
    const rule = this.#rules.find(candidate => matches(candidate.path, path))
    if (!rule) return
    if (rule.after) {
      rule.after--
      return
    }
    if (rule.times !== undefined && --rule.times <= 0)
      this.#rules = this.#rules.filter(other => other !== rule)
    if (rule.delay === Infinity) await rule.ended
    else if (rule.delay) await new Promise(done => setTimeout(done, rule.delay))
    return rule
  }

  async interfere(request: FastifyRequest, reply: FastifyReply): Promise<void> {
    const rule = await this.#disturbance(request.url.split('?')[0]!)
    if (!rule) return
    if (rule.bytesPerSecond || rule.breakAfter !== undefined) this.#slowed.set(request, rule)
    if (rule.cut) {
      reply.hijack()
      request.raw.socket.destroy()
    } else if (rule.status !== undefined) {
      if (rule.type) reply.type(rule.type)
      await reply.code(rule.status).send(rule.body ?? { error: '服务器开小差了', message: '服务器开小差了' })
    }
  }

  /** The answer as it leaves: whole, or in the pieces that a disturbance wants. */
  async slowDown(request: FastifyRequest, reply: FastifyReply, payload: unknown): Promise<unknown> {
    const rule = this.#slowed.get(request)
    if (!rule || payload === null || payload === undefined) return payload
    const content = payload instanceof Readable ? await buffer(payload) : Buffer.from(payload as string)
    reply.header('content-length', content.length)
    return Readable.from(inPieces(content, rule))
  }
}

/** Sends an answer in pieces, and breaks off in the middle when it should. */
async function* inPieces(
  content: Buffer,
  { bytesPerSecond = Infinity, breakAfter = Infinity }: Interference,
) {
  const piece = bytesPerSecond === Infinity ? 65_536 : Math.max(1, Math.ceil(bytesPerSecond / 20))
  for (let sent = 0; sent < content.length; sent += piece) {
    if (sent >= breakAfter) throw new Error('Broken off on purpose')
    yield content.subarray(sent, Math.min(sent + piece, breakAfter))
    if (bytesPerSecond !== Infinity) await new Promise(done => setTimeout(done, 50))
  }
}

function matches(wanted: string | RegExp, path: string): boolean {
  return typeof wanted === 'string' ? path.includes(wanted) : wanted.test(path)
}
