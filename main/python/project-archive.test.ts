import { strToU8 } from 'fflate'
import { expect, test } from 'vitest'
import { pack, unpack } from './project-archive'

test('one turned bit never gives another project', async () => {
  const files = {
    '迷宫.py': strToU8('print("你好你好你好")'),
    '.pyConf': strToU8('{}'),
    'lib/': new Uint8Array(),
  }
  const archive = await pack(files)
  let refused = 0
  for (let at = 0; at < archive.length; at++) {
    const damaged = archive.slice()
    damaged[at]! ^= 1 << (at & 7)
    const unpacked = await unpack(damaged).catch(() => undefined)
    if (unpacked) expect(unpacked, `byte ${at}`).toEqual(files)
    else refused++
  }
  expect(refused).toBeGreaterThan(archive.length / 3)
})

test('many large files take no threads of their own', async () => {
  const names = Array.from({ length: 20 }, (_, index) => `${index}.txt`)
  const files = Object.fromEntries(names.map(name => [name, new Uint8Array(600_000)]))
  // Each thread that a program starts has one.
  const ports = () => process.getActiveResourcesInfo().filter(name => name === 'MessagePort').length
  const before = ports()
  let most = before
  const watching = setInterval(() => (most = Math.max(most, ports())), 1)
  expect(Object.keys(await unpack(await pack(files))).toSorted()).toEqual(names.toSorted())
  clearInterval(watching)
  expect(most).toBe(before)
})
