/*
 * Checks that addSound cuts a long sound to its first ten seconds and leaves a short one whole,
 * with fake buffers, players and storage. Decoding switches the edited sprite midway, so the cut
 * must find its sound by the record.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { AssetStore } from '#ide/vm/asset-store'
import type { AudioEngine, SoundRecord } from '#ide/vm/sound'
import { addTarget, smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { addSound } from './add-sound'

afterEach(() => vi.unstubAllGlobals())

/**
 * Samples per second; ten seconds are 1000 samples.
 */
const rate = 100

/** What these pieces need of the browser's buffers. */
function bufferOf(samples: Float32Array, numberOfChannels = 1) {
  const { length } = samples
  return {
    length,
    numberOfChannels,
    sampleRate: rate,
    duration: length / rate,
    getChannelData: () => samples,
    copyToChannel: (from: Float32Array) => samples.set(from),
  }
}

// 12.5 seconds are 1250 samples, cut to 1000 in one channel and stored as a new file. Exactly ten
// seconds is within the limit, so both channels and the file stay.
test.for([
  { seconds: 12.5, channels: 2, kept: [1000, 1, 1000, 'cut.wav'] },
  { seconds: 10, channels: 2, kept: [1000, 2, 1000, 'whole.wav'] },
])('of $seconds seconds the first ten stay, also when another sprite is edited by then', async sound => {
  const { seconds, channels, kept } = sound
  vi.stubGlobal('audio_context', {
    createBuffer: (_: number, length: number) => bufferOf(new Float32Array(length)),
  })
  const { vm } = smallProject()
  const players = new Map<string, { id: string; buffer: unknown }>()
  vm.runtime.audioEngine = {
    createBank: () => ({
      addSoundPlayer: (player: { id: string; buffer: unknown }) => players.set(player.id, player),
      getSoundPlayer: (id: string) => players.get(id),
    }),
    async decodeSoundPlayer() {
      // The student turns to the fox while the bird's sound is still being decoded.
      vm.editingTarget = fox
      return { id: 'new', buffer: bufferOf(new Float32Array(seconds * rate), channels) }
    },
  } as unknown as AudioEngine
  vm.runtime.storage = {
    load: async () => ({ assetId: 'whole', data: new Uint8Array(1) }),
    cache: () => 'cut',
  } as unknown as AssetStore

  const [bird, fox] = ['bird', 'fox'].map(name => addTarget(vm, name, ['sit']))
  // It has the same place, 0, in the fox as the new sound in the bird. A cut by place in the
  // edited sprite would shorten this one.
  const old = { id: 'old', buffer: bufferOf(new Float32Array(30 * rate)) }
  players.set('old', old)
  fox!.sprite.sounds = [{ name: 'long', soundId: 'old' }]
  vm.editingTarget = bird
  const added: SoundRecord = { name: 'new', md5: 'whole.wav' }
  await addSound(vm, added)

  const { length, numberOfChannels } = players.get('new')!.buffer as AudioBuffer
  expect([length, numberOfChannels, added.sampleCount, added.md5]).toEqual(kept)
  expect([bird!.getSounds(), old.buffer.length]).toEqual([[added], 30 * rate])
})
