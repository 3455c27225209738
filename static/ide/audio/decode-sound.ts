import { decodeBlock } from 'imaadpcm'

/** Older projects have recordings in a packed form that browsers refuse. */
const packedFormat = 0x11
/** Bits of a sample in the formats that have always the same, whatever their files say. */
const sampleBits: Record<number, number> = { 6: 8, 7: 8, [packedFormat]: 4 }

/** In seconds. A longer one is taken for a damaged one: a small file can hold hours of silence, which fill the computer. */
const longestWav = 600

export async function decodeSound(data: Uint8Array, context: BaseAudioContext): Promise<AudioBuffer> {
  if (lengthOfWav(data) > longestWav) throw new Error('The sound is too long')
  const packed = readPackedWav(data)
  // The context takes the bytes away, so it gets its own.
  if (!packed) return context.decodeAudioData(data.slice().buffer)
  const { samples, sampleRate } = packed
  const buffer = context.createBuffer(1, samples.length, sampleRate)
  buffer.copyToChannel(samples, 0)
  return buffer
}

/** In seconds, as the beginning of the file says; 0 for any other file. */
export function lengthOfWav(data: Uint8Array): number {
  const chunks = chunksOf(viewOf(data))
  const format = chunks.get('fmt ')
  if (!format || format.byteLength < 16) return 0
  const bits = sampleBits[format.getUint16(0, true)] ?? format.getUint16(14, true)
  const bitsPerSecond = format.getUint32(4, true) * format.getUint16(2, true) * bits
  return bitsPerSecond ? ((chunks.get('data')?.byteLength ?? 0) * 8) / bitsPerSecond : 0
}

const viewOf = (data: Uint8Array) => new DataView(data.buffer, data.byteOffset, data.byteLength)

/** The samples of a WAV file with IMA ADPCM of one channel; nothing for any other file. */
export function readPackedWav(
  data: Uint8Array,
): { samples: Float32Array<ArrayBuffer>; sampleRate: number } | undefined {
  const chunks = chunksOf(viewOf(data))
  const format = chunks.get('fmt ')
  const packed = chunks.get('data')
  if (!format || !packed || format.byteLength < 16 || format.getUint16(0, true) !== packedFormat) return
  if (format.getUint16(2, true) !== 1) return
  const blockSize = format.getUint16(12, true)
  if (blockSize < 5) return
  const samples: number[] = []
  for (let at = 0; at < packed.byteLength; at += blockSize) {
    const length = Math.min(blockSize, packed.byteLength - at)
    const block = new Uint8Array(packed.buffer, packed.byteOffset + at, length)
    // The decoder gives each block's first sample twice.
    for (const sample of decodeBlock([...block]).slice(1)) samples.push(sample)
  }
  // The last block is filled up; the file says how much of it counts.
  const count = chunks.get('fact')?.getUint32(0, true) ?? samples.length
  return {
    // By way of whole numbers: damaged files give some that are none.
    samples: Float32Array.from(Int16Array.from(samples.slice(0, count)), sample => sample / 0x8000),
    sampleRate: format.getUint32(4, true),
  }
}

function chunksOf(view: DataView): Map<string, DataView> {
  const chunks = new Map<string, DataView>()
  const text = (at: number) => String.fromCharCode(...[0, 1, 2, 3].map(offset => view.getUint8(at + offset)))
  if (view.byteLength < 12 || text(0) !== 'RIFF' || text(8) !== 'WAVE') return chunks
  for (let at = 12; at + 8 <= view.byteLength; ) {
    const length = Math.min(view.getUint32(at + 4, true), view.byteLength - at - 8)
    chunks.set(text(at), new DataView(view.buffer, view.byteOffset + at + 8, length))
    // Chunks begin at even places.
    at += 8 + length + (length % 2)
  }
  return chunks
}
