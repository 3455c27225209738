/*
 * Encodes a few samples and reads the bytes back, then checks that rounding beforehand leaves the
 * encoded file unchanged.
 */
import { expect, test } from 'vitest'
import { encodeWav, roundToWav } from './wav'

test('a WAV file holds its samples, and holds loud ones to the limit', () => {
  const bytes = encodeWav(Float32Array.of(0, 0.5, 1.03, -1.2), 16_000)
  const view = new DataView(bytes.buffer)
  const text = (at: number) => String.fromCharCode(...bytes.subarray(at, at + 4))
  expect([text(0), text(8), text(12), text(36)]).toEqual(['RIFF', 'WAVE', 'fmt ', 'data'])
  // Four samples of two bytes make 8 bytes of data. With the 44 of the header that is 52, and the
  // first size leaves out the 8 bytes up to its own end.
  expect([view.getUint32(4, true), view.getUint32(40, true), bytes.length]).toEqual([44, 8, 52])
  expect([view.getUint16(22, true), view.getUint32(24, true), view.getUint16(34, true)]).toEqual([
    1, 16_000, 16,
  ])
  expect([...new Int16Array(bytes.buffer, 44)]).toEqual([0, 16_384, 32_767, -32_768])
})

test('rounded samples are the same in the file', () => {
  const samples = Float32Array.of(0.3, -0.3, 1.6, -1.6, 0.00001)
  const before = encodeWav(samples, 16_000)
  roundToWav(samples)
  // Positive samples scale by 32,767 and negative ones by 32,768: 0.3 becomes 9830.1 and is
  // rounded to 9830. `Math.fround` matches the precision of the array.
  expect([...samples]).toEqual([9830 / 32_767, -9830 / 32_768, 1, -1, 0].map(Math.fround))
  expect(encodeWav(samples, 16_000)).toEqual(before)
})
