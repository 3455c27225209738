import { lookup } from 'node:dns/promises'
import { connect } from 'node:net'

const tries = 4
const patience = 2000

/**
 * Milliseconds that a host takes to answer, on the average of a few tries, or nothing when it does not. It is asked for
 * a connection, which also gets through where plain pings are blocked.
 */
export async function ping(address: string): Promise<number | undefined> {
  const { hostname, port, protocol } = new URL(address)
  try {
    // Looked up once, so that the tries measure the way only.
    const host = (await lookup(hostname.replace(/^\[|\]$/g, ''))).address
    const times: number[] = []
    for (let index = 0; index < tries; index++) {
      const time = await connectionTime(host, Number(port) || (protocol === 'https:' ? 443 : 80))
      if (time !== undefined) times.push(time)
    }
    return times.length ? times.reduce((sum, time) => sum + time, 0) / times.length : undefined
  } catch {
    return undefined
  }
}

function connectionTime(host: string, port: number): Promise<number | undefined> {
  return new Promise(resolve => {
    const start = performance.now()
    const socket = connect({ host, port, timeout: patience })
    const end = (time?: number) => {
      resolve(time)
      socket.destroy()
    }
    socket.on('connect', () => end(performance.now() - start))
    socket.on('timeout', () => end())
    socket.on('error', () => end())
  })
}
