/*
 * Builds a packed WAV file byte by byte from a sine wave, reads it back, and compares length, rate
 * and samples with the wave. The same builder makes a file with another format number, which has
 * to be left alone.
 */
import { encodeBlock } from 'imaadpcm'
import { expect, test } from 'vitest'
import { lengthOfWav, readPackedWav } from './decode-sound'

const text = (letters: string) => [...letters].map(letter => letter.charCodeAt(0))
/**
 * Low byte first, as the reader expects its numbers.
 */
const word = (number: number) => [number & 255, (number >> 8) & 255]
const long = (number: number) => [...word(number), ...word(number >> 16)]
const chunk = (name: string, bytes: number[]) => [...text(name), ...long(bytes.length), ...bytes]

test('a packed recording of an older project', () => {
  const wave = Array.from({ length: 1010 }, (_, index) => Math.round(8000 * Math.sin(index / 20)))
  // The encoder leaves out two samples after the first one.
  const blocks = [wave.slice(0, 505), wave.slice(505)].flatMap(([first = 0, ...rest]) =>
    encodeBlock([first, 0, 0, ...rest]),
  )
  const format = [...word(0x11), ...word(1), ...long(11_025), ...long(5589), ...word(256), ...word(4)]
  const file = (format: number[]) => {
    const chunks = [
      ...chunk('fmt ', [...format, ...word(2), ...word(505)]),
      ...chunk('fact', long(1000)),
      ...chunk('data', blocks),
    ]
    return Uint8Array.from([...text('RIFF'), ...long(chunks.length + 4), ...text('WAVE'), ...chunks])
  }
  const { samples, sampleRate } = readPackedWav(file(format))!
  // Two blocks of 505 samples make 1010, of which the fact chunk lets 1000 count.
  expect([samples.length, sampleRate]).toEqual([1000, 11_025])
  // Reckoned from rate and sample bits, 11,025 * 4 / 8 or about 5512 bytes a second, not from the
  // 5589 in the header.
  expect(lengthOfWav(file(format))).toBeCloseTo(blocks.length / 5512)
  const errors = [...samples].map((sample, index) => Math.abs(sample - wave[index]! / 0x8000))
  // A sample too many in the first block would show in the second one.
  const mean = errors.slice(520).reduce((sum, error) => sum + error) / 480
  expect(mean).toBeLessThan(0.003)
  // Every other file is the browser's.
  expect(readPackedWav(file([1, ...format.slice(1)]))).toBeUndefined()
  // Too short for the 12 bytes of a RIFF header, so no chunks are found.
  expect(readPackedWav(Uint8Array.of(1, 2, 3))).toBeUndefined()
})
