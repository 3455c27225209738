import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { request as secureRequest } from 'node:https'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import { relayTarget, unreachableHeader } from '#common/relay'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
  '.woff2': 'font/woff2',
}

export interface PageServer {
  port: number
  close(): Promise<void>
}

/** Serves the built pages of one folder on a loopback port and forwards `/relay/…` to the allowed origins. */
export async function startPageServer(folder: string, allowedOrigins: () => string[]): Promise<PageServer> {
  const server = createServer((incoming, reply) => {
    const target = relayTarget(incoming.url ?? '/')
    if (target) relay(target, allowedOrigins(), incoming, reply)
    else servePage(folder, incoming, reply).catch(() => reply.writeHead(500).end())
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  return {
    port: (server.address() as AddressInfo).port,
    close: () =>
      new Promise(done => {
        server.close(() => done())
        server.closeAllConnections()
      }),
  }
}

async function servePage(folder: string, incoming: IncomingMessage, reply: ServerResponse): Promise<void> {
  const path = decodeURIComponent(new URL(incoming.url ?? '/', 'http://page').pathname)
  let file = join(folder, normalize(path))
  let found = await stat(file).catch(() => undefined)
  if (found?.isDirectory()) {
    file = join(file, 'index.html')
    found = await stat(file).catch(() => undefined)
  }
  if (!found && !extname(file)) {
    file = `${file}.html`
    found = await stat(file).catch(() => undefined)
  }
  if (!found?.isFile()) {
    reply.writeHead(404).end()
    return
  }
  reply.writeHead(200, {
    'content-type': types[extname(file)] ?? 'application/octet-stream',
    'content-length': found.size,
    'cache-control': 'no-cache',
  })
  createReadStream(file).pipe(reply)
}

// Cookies and the referring address can hold a login token of another page.
const dropped = new Set(['host', 'connection', 'cookie', 'referer', 'origin'])

function relay(target: string, allowed: string[], incoming: IncomingMessage, reply: ServerResponse): void {
  const { origin, protocol } = new URL(target)
  if (!allowed.includes(origin)) {
    reply.writeHead(403).end()
    return
  }
  const headers = Object.fromEntries(Object.entries(incoming.headers).filter(([name]) => !dropped.has(name)))
  const forward = protocol === 'https:' ? secureRequest : request
  const outgoing = forward(target, { method: incoming.method, headers }, answer => {
    const { 'set-cookie': _, ...kept } = answer.headers
    reply.writeHead(answer.statusCode ?? 502, kept)
    answer.pipe(reply)
    answer.on('error', () => reply.destroy())
  })
  // A broken connection would make the browser send the request again, a POST too: answer with a mark instead.
  outgoing.on('error', () => {
    if (reply.headersSent) reply.destroy()
    else reply.writeHead(502, { [unreachableHeader]: '1' }).end()
  })
  reply.on('close', () => outgoing.destroy())
  incoming.pipe(outgoing)
}
