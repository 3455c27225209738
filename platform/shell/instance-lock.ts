import { chmodSync, rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { join } from 'node:path'

export interface InstanceLock {
  release(): Promise<void>
}

/**
 * One instance for each user-data folder. The first gets the lock and hears the arguments of every later one; a
 * later one hands over its arguments and gets nothing.
 */
export async function lockInstance(
  folder: string,
  args: string[],
  onSecond: (args: string[]) => void,
): Promise<InstanceLock | undefined> {
  const address =
    process.platform === 'win32'
      ? `\\\\.\\pipe\\${folder.replaceAll(/[^\w]+/g, '-')}`
      : join(folder, 'instance')
  for (;;) {
    const server = await listen(address, onSecond)
    if (server) return { release: () => new Promise(done => server.close(() => done())) }
    if (await handOver(address, args)) return undefined
    // Nobody answers: an instance that crashed has left its socket behind.
    rmSync(address, { force: true })
  }
}

function listen(address: string, onSecond: (args: string[]) => void): Promise<Server | undefined> {
  const server = createServer({ allowHalfOpen: true }, socket => {
    let text = ''
    socket.on('error', () => socket.destroy())
    socket.on('data', data => (text += data))
    socket.on('end', () => {
      socket.end('heard')
      const args = readArguments(text)
      if (args) onSecond(args)
    })
  })
  return new Promise((done, fail) => {
    server.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? done(undefined) : fail(error),
    )
    server.listen(address, () => {
      if (process.platform !== 'win32') chmodSync(address, 0o600)
      done(server)
    })
  })
}

function readArguments(text: string): string[] | undefined {
  try {
    const args = JSON.parse(text)
    return Array.isArray(args) && args.every(value => typeof value === 'string') ? args : undefined
  } catch {
    return undefined
  }
}

function handOver(address: string, args: string[]): Promise<boolean> {
  return new Promise(done => {
    const socket = connect(address, () => socket.end(JSON.stringify(args)))
    let heard = false
    socket.on('data', () => (heard = true))
    socket.on('error', () => {})
    socket.on('close', () => done(heard))
  })
}
