import { type ChildProcess, spawn } from 'node:child_process'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { instanceAddress, lockInstance } from './instance-lock'

let folder = ''
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'lock-'))))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

const nothing = { onSecond: () => true, endSilent: async () => false, async outOfReach() {} }

/** A process that holds the place and never answers. */
async function silentInstance(): Promise<ChildProcess> {
  const program = `const { createServer } = require('net')
    createServer({ allowHalfOpen: true }, () => {}).listen(${JSON.stringify(join(folder, 'instance'))}, () => console.log('ready'))`
  const instance = spawn(process.execPath, ['-e', program])
  await new Promise(done => instance.stdout.once('data', done))
  writeFileSync(join(folder, 'instance.pid'), String(instance.pid))
  return instance
}

test('the first instance hears the arguments of the others', async () => {
  const heard: string[][] = []
  const first = await lockInstance(folder, [], { ...nothing, onSecond: args => heard.push(args) > 0 })
  expect(first).toBeDefined()
  const others = await Promise.all([['a', '塔'], ['b']].map(args => lockInstance(folder, args, nothing)))
  expect(others).toEqual([undefined, undefined])
  expect(heard.toSorted()).toEqual([['a', '塔'], ['b']])
  await first!.release()
})

test('a start while the first instance ends waits for its place', async () => {
  const first = await lockInstance(folder, [], { ...nothing, onSecond: () => false })
  let isOver = false
  const next = lockInstance(folder, ['b'], { ...nothing, patience: 100 }).finally(() => (isOver = true))
  await new Promise(done => setTimeout(done, 500))
  expect(isOver).toBe(false)
  await first!.release()
  expect(await next).toBeDefined()
  await (await next)!.release()
})

test('two Windows accounts have an instance each, whatever their names are written in', () => {
  const addresses = ['李雷', '韩梅梅'].map(name => instanceAddress('win32', `C:\\Users\\${name}\\AppData`))
  expect(addresses[0]).toMatch(/^\\\\\.\\pipe\\[\w-]{1,200}$/)
  expect(addresses[1]).not.toBe(addresses[0])
})

test('after a crash one of several starts is the first, and hears the others', async () => {
  const crashed = await silentInstance()
  crashed.kill('SIGKILL')
  await new Promise(done => crashed.once('exit', done))
  const heard: string[][] = []
  const starts = await Promise.all(
    ['a', 'b', 'c', 'd'].map(name =>
      lockInstance(folder, [name], { ...nothing, onSecond: args => heard.push(args) > 0 }),
    ),
  )
  const locks = starts.filter(lock => lock !== undefined)
  expect([locks.length, heard.length]).toEqual([1, 3])
  await locks[0]!.release()
})

test('a first instance that hangs is ended only when the student wants it', async () => {
  const hanging = await silentInstance()
  const ended = new Promise(done => hanging.once('exit', done))
  expect(await lockInstance(folder, [], { ...nothing, patience: 200 })).toBeUndefined()
  expect(hanging.exitCode).toBeNull()
  const start = (endSilent: () => Promise<boolean>) =>
    lockInstance(folder, [], { ...nothing, patience: 200, endSilent })
  const next = start(async () => true)
  // Whoever agrees a second time, to another start, must not end the one that has just begun.
  const late = start(async () => Boolean(await next))
  expect(await next).toBeDefined()
  expect(await late).toBeUndefined()
  await ended
  await (await next)!.release()
})

test('an instance with more rights is left alone, and the student hears of it', async () => {
  const first = await lockInstance(folder, [], nothing)
  chmodSync(folder, 0o755)
  chmodSync(join(folder, 'instance'), 0)
  const isRoot = process.getuid!() === 0
  const outOfReach = vi.fn(async () => {})
  if (isRoot) process.seteuid!(65534)
  try {
    expect(await lockInstance(folder, [], { ...nothing, outOfReach })).toBeUndefined()
  } finally {
    if (isRoot) process.seteuid!(0)
  }
  expect(outOfReach).toHaveBeenCalledOnce()
  await first!.release()
})
