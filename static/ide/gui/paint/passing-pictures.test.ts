/*
 * Plays a series of pictures through one costume and checks which of them the asset store still
 * holds at the end. The helper gives the costume each stored picture in turn and then reports the
 * change, so every picture but the first has a predecessor that might be dropped.
 */
import { expect, test } from 'vitest'
import { AssetStore, contentId } from '#ide/vm/asset-store'
import type { CostumeRecord } from '#ide/vm/costume'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { dropLastLook, followBoard } from './passing-pictures'

test('of what the looks at a board have stored, only what a costume has stays', async () => {
  const storage = new AssetStore()
  const costume: CostumeRecord = { name: '造型1' }
  const costumes = [costume]
  const runtime = { storage, targets: [{ getCostumes: () => costumes }] }
  const vm = { runtime, pendingPictures: new Set() } as unknown as VirtualMachine
  const bytes = (picture: string) => new TextEncoder().encode(picture)
  const store = async (...pictures: string[]) => {
    for (const picture of pictures) {
      costume.assetId = storage.cache('ImageVector', 'svg', bytes(picture))
      await dropLastLook(vm, costume)
    }
  }

  // Without a followed board nothing is dropped, so both pictures are in the store when following
  // begins.
  await store('old', 'opened')
  const end = followBoard(vm, costume)
  await store('a', 'copied')
  // This second costume keeps 'copied' alive when 'b' replaces it.
  costumes.push({ ...costume })
  await store('b', 'opened', 'old', 'c', 'closed')
  end()
  // The board is no longer followed, so 'closed' outlives this change.
  await store('new')
  const all = ['old', 'opened', 'a', 'copied', 'b', 'c', 'closed', 'new']
  const left = all.filter(picture => storage.get(contentId(bytes(picture))))
  expect(left).toEqual(['old', 'opened', 'copied', 'closed', 'new'])
})
