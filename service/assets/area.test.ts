/*
 * Starts a service with the asset area alone in a temporary folder and fetches from it over HTTP,
 * covering a stored file, a built-in one, the image list and refused names.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startService } from '../core/service'
import { assets } from './area'

test('the asset folder serves its files by name, lists them, and nothing else', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-assets-'))
  const service = await startService({ folder, areas: [assets] })
  const get = (path: string) => fetch(service.origin + path)
  try {
    const path = service.control.areas.assets.put('cat.png', new Uint8Array([1, 2]))
    expect([...new Uint8Array(await (await get(path)).arrayBuffer())]).toEqual([1, 2])
    const sound = await get('/assets/83a9787d4cb6f3b7632b4ddfebf74367.wav')
    // A WAV header of 44 bytes and 1032 samples of two bytes each make 2108.
    expect((await sound.arrayBuffer()).byteLength).toBe(44 + 2 * 1032)
    expect(await (await get('/ide/api/images.json')).json()).toEqual([
      'cd21514d0531fdffb22204e0ec5ed84a.svg',
      'cat.png',
    ])
    // A file that does not exist, an encoded path out of the folder, and a name that every plain
    // object inherits.
    for (const name of ['dog.png', '..%2Fsessions.json', 'constructor']) {
      expect((await get(`/assets/${name}`)).status).toBe(404)
    }
  } finally {
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  }
})
