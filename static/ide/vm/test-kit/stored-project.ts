import { onTestFinished } from 'vitest'
import { AssetStore } from '../asset-store'
import type { ProjectDocument, StoredTarget } from '../file/document'
import type { Profile } from '../profile'
import { VirtualMachine } from '../virtual-machine'
import { RecordingRenderer } from './recording-renderer'

export const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"/>'

/** A program model with a renderer and a store that holds one picture, "picture.svg", and one sound, "beep.wav". */
export function emptyMachine(profile?: Profile) {
  const vm = new VirtualMachine(profile)
  const renderer = new RecordingRenderer()
  const storage = new AssetStore()
  storage.cache('ImageVector', 'svg', new TextEncoder().encode(picture), 'picture')
  storage.cache('Sound', 'wav', new Uint8Array([1, 2, 3]), 'beep')
  // Monitors are refreshed for a while after each load, longer than a test takes.
  onTestFinished(() => vm.pause())
  vm.attachRenderer(renderer)
  vm.attachStorage(storage)
  return { vm, runtime: vm.runtime, renderer, storage }
}

export function storedTarget(name: string, given: Partial<StoredTarget> = {}): StoredTarget {
  return {
    name,
    isStage: name === 'Stage',
    blocks: {},
    costumes: [
      { assetId: 'picture', name: 'one', dataFormat: 'svg', rotationCenterX: 10, rotationCenterY: 5 },
      { assetId: 'picture', name: 'two', dataFormat: 'svg', rotationCenterX: 10, rotationCenterY: 5 },
    ],
    ...given,
  }
}

export function storedProject(...sprites: StoredTarget[]): ProjectDocument {
  return { targets: [storedTarget('Stage'), ...sprites] }
}
