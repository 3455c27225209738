/*
 * Checks which requests an asset store sends and what its loads resolve to. The global `fetch` is
 * replaced by a mock that records each address, and the tests compare those records with what was
 * asked for. Each test makes a store of its own, so nothing cached in one can answer a load in
 * another.
 */
import { createHash } from 'node:crypto'
import { afterEach, expect, test, vi } from 'vitest'
import { createAssetStore } from './ide-asset-store'

afterEach(() => vi.unstubAllGlobals())

/** Answers every request with the letters of its address, after a turn. */
function serve(status = 200) {
  // A new `Response` for each call, since a body can be read only once.
  const fetched = vi.fn(async (address: string, _options: RequestInit) => new Response(address, { status }))
  vi.stubGlobal('fetch', fetched)
  return fetched
}

test('the default project and its pictures need no request', async () => {
  const fetched = serve()
  const store = createAssetStore('http://assets.test/assets')
  const project = JSON.parse((await store.load('Project', 0, 'json')).decodeText())
  const pictures = project.targets.flatMap(
    (target: { costumes: { assetId: string; dataFormat: string }[] }) =>
      target.costumes.map(({ assetId, dataFormat }) => store.load('ImageBitmap', assetId, dataFormat)),
  )
  // `flatMap` and `Promise.all` keep the order of targets and costumes, so the first bytes can be
  // compared as a list.
  const starts = (await Promise.all(pictures)).map(({ data }) => data[0])
  // The backdrop is a JPEG, the sprite's two poses are PNG files.
  expect(starts).toEqual([0xff, 0x89, 0x89])
  expect(fetched).not.toHaveBeenCalled()
})

test('assets are fetched from where their kind lies, once, and without a login token', async () => {
  const fetched = serve()
  const store = createAssetStore('http://assets.test/assets')
  // Both loads start before either is answered, so they have to share one request; the load after
  // them covers the finished asset.
  const [cat] = await Promise.all([
    store.load('ImageVector', 'cat', 'svg'),
    store.load('ImageVector', 'cat', 'svg'),
  ])
  expect(await store.load('ImageVector', 'cat', 'svg')).toBe(cat)
  await store.load('Sound', 'beep', 'wav')
  const own = await store.load('ImageBitmap', '', 'png', 'http://pictures.test/own.png')
  expect(own.assetId).toBe(createHash('md5').update('http://pictures.test/own.png').digest('hex'))
  // A work changes under the same address.
  for (let count = 0; count < 2; count++) await store.load('Project', 'http://works.test/5.sb3', 'json')
  // Three loads of the cat leave one address, two loads of the project leave two.
  expect(fetched.mock.calls.map(([address]) => address)).toEqual([
    'http://assets.test/assets/cat.svg',
    'http://assets.test/assets/beep.wav',
    'http://pictures.test/own.png',
    'http://works.test/5.sb3',
    'http://works.test/5.sb3',
  ])
  expect(fetched.mock.calls[0]![1]).toMatchObject({ credentials: 'omit', signal: expect.any(AbortSignal) })
})

test('an asset that could not be fetched is asked for again', async () => {
  serve(404)
  const store = createAssetStore('http://assets.test/assets')
  await expect(store.load('Sound', 'beep', 'wav')).rejects.toThrow('404')
  // The same store has to reach this new mock, so neither the failure nor the earlier `fetch` may
  // be kept.
  serve()
  expect((await store.load('Sound', 'beep', 'wav')).fileName).toBe('beep.wav')
})
