/*
 * Covers letting go of a microphone during its opening, and the joining of sample blocks.
 */
import { expect, test, vi } from 'vitest'
import { joinBlocks, openMicrophone } from './microphone'

test('a microphone that is granted too late is let go', async () => {
  const track = { stop: vi.fn() }
  let grant = (_: object) => {}
  const getUserMedia = () => new Promise<object>(resolve => (grant = resolve))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  const ending = new AbortController()
  const opening = openMicrophone(() => {}, { signal: ending.signal })
  // The abort comes before the grant, so the opening fails right after it has the stream, before
  // any audio context is made.
  ending.abort()
  grant({ getTracks: () => [track] })
  await expect(opening).rejects.toThrow()
  expect(track.stop).toHaveBeenCalled()
  vi.unstubAllGlobals()
})

test('blocks are joined in their order', () => {
  expect([...joinBlocks([Float32Array.of(1, 2), Float32Array.of(3)])]).toEqual([1, 2, 3])
})
