import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { lockInstance } from './instance-lock'

const folder = mkdtempSync(join(tmpdir(), 'lock-'))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

test('the first instance hears the arguments of the others, and the lock is free after it', async () => {
  const heard: string[][] = []
  const first = await lockInstance(folder, [], args => heard.push(args))
  expect(first).toBeDefined()
  const others = await Promise.all([['a', '塔'], ['b']].map(args => lockInstance(folder, args, () => {})))
  expect(others).toEqual([undefined, undefined])
  expect(heard.toSorted()).toEqual([['a', '塔'], ['b']])
  await first!.release()

  // Whoever holds the place without answering is no instance of ours.
  const dead = createServer(socket => socket.destroy()).listen(join(folder, 'instance'))
  await new Promise(done => dead.once('listening', done))
  const next = await lockInstance(folder, [], () => {})
  expect(next).toBeDefined()
  await next!.release()
  dead.close()
})
