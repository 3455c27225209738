/*
 * Tests the store on a real temporary folder that all its tests share, each with a key of its own.
 * They cover uploads in parts: their order, a restart in between and a part lost on the disk. An
 * upload that cannot be completed must leave the old object readable.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { Objects } from './objects-on-disk'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-objects-'))
afterAll(() => rmSync(folder, { recursive: true }))

test.each([
  ['in turn', '1a 2b 3c'],
  ['out of turn', '3c 1a 2b'],
  ['twice', '1a 2x 2b 3c'],
])('parts that come %s make one object', async (_name, parts) => {
  const objects = new Objects(folder)
  const id = objects.begin()
  // Each word is taken apart by character, so 2x is part 2 with content x; the later 2b replaces
  // it. Calls are not awaited, so complete has to wait for the writes.
  for (const [number, content] of parts.split(' ')) objects.addPart(id, Number(number), Buffer.from(content!))
  expect(await objects.complete(id, 'projects/1')).toBe(true)
  expect(String(await objects.read('projects/1'))).toBe('abc')
})

test('an upload that a restart has cut off never mixes with a later one, and leaves the object as it was', async () => {
  const before = new Objects(folder)
  await before.write('projects/2', Buffer.from('old'))
  const cut = before.begin()

  // A second instance on the same folder plays the restarted service.
  const after = new Objects(folder)
  const next = after.begin()
  after.addPart(next, 1, Buffer.from('new'))
  expect([after.addPart(cut, 2, Buffer.from('b')), await after.complete(cut, 'projects/2')]).toEqual([
    false,
    false,
  ])
  expect(String(await after.read('projects/2'))).toBe('old')
  await after.complete(next, 'projects/2')
  expect(String(await after.read('projects/2'))).toBe('new')
})

test('an upload that has lost a part on the disk is not taken for the object', async () => {
  const objects = new Objects(folder)
  await objects.write('projects/3', Buffer.from('old'))
  const id = objects.begin()
  objects.addPart(id, 1, Buffer.from('a'))
  // The part reaches the disk some time after addPart returns, and rmSync throws while the file is
  // absent, so the removal is tried until it succeeds.
  await vi.waitFor(() => rmSync(join(folder, 'uploads', id)))
  objects.addPart(id, 2, Buffer.from('b'))
  expect(await objects.complete(id, 'projects/3')).toBe(false)
  expect(String(await objects.read('projects/3'))).toBe('old')
})
