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
