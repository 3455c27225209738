import { createHash } from 'node:crypto'
import { chmodSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'

export interface InstanceLock {
  release(): Promise<void>
}

export interface InstanceOptions {
  /** Arguments of a later instance. False when this one is ending: the later one then waits, and takes its place. */
  onSecond(args: string[]): boolean
  /** The first instance hangs: whether to end it and take its place. */
  endSilent(): Promise<boolean>
  /** The first instance has rights that this one lacks, and cannot hear it. */
  outOfReach(): Promise<void>
  /** How long the first instance may take to answer. */
  patience?: number
}

/** Where the first instance listens. Windows has one list of names for all its users, whose folders may differ in Chinese alone. */
export function instanceAddress(os: NodeJS.Platform, folder: string): string {
  if (os !== 'win32') return join(folder, 'instance')
  return `\\\\.\\pipe\\tavomi-${createHash('sha256').update(folder.toLowerCase()).digest('hex')}`
}

/**
 * One instance for each user-data folder. The first gets the lock and hears the arguments of every later one; a
 * later one hands over its arguments and gets nothing.
 */
export async function lockInstance(
  folder: string,
  args: string[],
  { onSecond, endSilent, outOfReach, patience = 5000 }: InstanceOptions,
): Promise<InstanceLock | undefined> {
  const address = instanceAddress(process.platform, folder)
  const holder = join(folder, 'instance.pid')
  for (;;) {
    const server = await listen(address, onSecond)
    if (server) {
      writeFileSync(holder, String(process.pid))
      return { release: () => new Promise(done => server.close(() => done())) }
    }
    const first = await handOver(address, args, patience)
    if (first === 'heard') return undefined
    if (first === 'out of reach') {
      await outOfReach()
      return undefined
    }
    if (first === 'silent') {
      // Until the student has answered, another start may have taken its place.
      const silent = Number(readFileSync(holder, 'utf8'))
      if (!(await endSilent())) return undefined
      endProcess(silent)
    } else await removeLeft(folder, address)
  }
}

/**
 * A crashed instance has left its socket behind. Two that start now must not both take its place: only one at a time
 * looks, and removes what nobody answers at.
 */
async function removeLeft(folder: string, address: string): Promise<void> {
  const turn = join(folder, 'instance.turn')
  try {
    writeFileSync(turn, '', { flag: 'wx' })
  } catch {
    const since = statSync(turn, { throwIfNoEntry: false })?.mtimeMs ?? Date.now()
    // Whoever had the turn has crashed as well.
    if (Date.now() - since > 5000) rmSync(turn, { force: true })
    return pause(50)
  }
  try {
    // One that is just starting has its socket a moment before it answers.
    await pause(100)
    if (await refuses(address)) rmSync(address, { force: true })
  } finally {
    rmSync(turn, { force: true })
  }
}

function listen(address: string, onSecond: InstanceOptions['onSecond']): Promise<Server | undefined> {
  const server = createServer({ allowHalfOpen: true }, socket => {
    let text = ''
    socket.on('error', () => socket.destroy())
    socket.on('data', data => (text += data))
    socket.on('end', () => {
      const args = readArguments(text)
      if (!args || onSecond(args)) socket.end('heard')
      else socket.end()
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

type Answer = 'heard' | 'silent' | 'out of reach' | 'gone'

function handOver(address: string, args: string[], patience: number): Promise<Answer> {
  return new Promise(done => {
    const socket = connect(address, () => socket.end(JSON.stringify(args)))
    const timer = setTimeout(() => {
      done('silent')
      socket.destroy()
    }, patience)
    socket.on('data', () => done('heard'))
    socket.on('error', ({ code }: NodeJS.ErrnoException) => {
      if (code === 'EACCES' || code === 'EPERM') done('out of reach')
    })
    socket.on('close', () => {
      clearTimeout(timer)
      done('gone')
    })
  })
}

function refuses(address: string): Promise<boolean> {
  return new Promise(done => {
    const socket = connect(address)
    socket.on('connect', () => socket.destroy())
    socket.on('error', (error: NodeJS.ErrnoException) => done(error.code === 'ECONNREFUSED'))
    socket.on('close', () => done(false))
  })
}

function endProcess(id: number): void {
  try {
    process.kill(id, 'SIGKILL')
  } catch {
    // It has ended meanwhile.
  }
}
