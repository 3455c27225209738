import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'

export interface Line {
  /** Stands in the place of the service's own. */
  origin: string
  /** All open connections die without a word: neither end hears of it, or of the other. New ones work. */
  die(): void
  close(): void
}

/** A line to the service that can fail as a radio does. */
export async function openLine(service: string): Promise<Line> {
  const { hostname, port } = new URL(service)
  const open = new Set<Socket>()
  const server = createServer({ allowHalfOpen: true }, near => {
    const far = connect({ host: hostname, port: Number(port), allowHalfOpen: true })
    for (const [from, to] of [
      [near, far],
      [far, near],
    ] as const) {
      open.add(from)
      from.on('error', () => to.destroy())
      from.on('close', () => open.delete(from))
      from.pipe(to)
    }
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    die() {
      for (const end of open)
        end
          .removeAllListeners('error')
          .on('error', () => {})
          .unpipe()
          .resume()
    },
    close() {
      server.close()
      for (const end of open) end.destroy()
    },
  }
}
