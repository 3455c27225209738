import { nextTurn } from '#common/next-turn'
import { crc32 } from '../crc32'

/** Files by their names. */
export type Members = Record<string, Uint8Array<ArrayBuffer>>

/** A file as it lies in an archive. */
export interface Packed {
  name: string
  /** Header and content. */
  data: BlobPart[]
  size: number
  /** What the header says, and the archive's directory again. */
  facts: number[]
}

/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i
/** So many bytes are compressed in a moment. */
const portion = 64_000

const half = (value: number) => [value & 255, (value >>> 8) & 255]
const whole = (value: number) => [...half(value), ...half(value >>> 16)]

/** Packs a file in portions, so that a running program does not stutter. */
export async function pack(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
  const sum = crc32(content)
  const isPlain = compressed.test(name)
  const stored = isPlain ? content : await deflate(content)
  const now = new Date()
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1)
  const day = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate()
  const label = new TextEncoder().encode(name)
  // Version 2.0 and names in UTF-8, without further fields; 0 leaves the content as it is, 8 is DEFLATE.
  const facts = [
    ...[20, 0x800, isPlain ? 0 : 8, time, day].flatMap(half),
    ...[sum, stored.length, content.length].flatMap(whole),
    ...[label.length, 0].flatMap(half),
  ]
  const header = Uint8Array.from([...whole(0x04034b50), ...facts, ...label])
  return { name, data: [header, stored], size: header.length + stored.length, facts }
}

async function deflate(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const stream = new CompressionStream('deflate-raw')
  const packed = new Response(stream.readable).arrayBuffer()
  const writer = stream.writable.getWriter()
  for (let at = 0; at < content.length; at += portion) {
    if (at > 0) await nextTurn()
    await writer.write(content.subarray(at, at + portion))
  }
  await writer.close()
  return new Uint8Array(await packed)
}

/** What follows the files in an archive. */
export function directoryOf(files: Packed[]): Uint8Array<ArrayBuffer> {
  const entries: number[] = []
  let place = 0
  for (const { name, size, facts } of files) {
    // Made by version 2.0, without a remark, on the first disk, with no attributes.
    entries.push(...whole(0x02014b50), ...half(20), ...facts, ...[0, 0, 0].flatMap(half), ...whole(0))
    entries.push(...whole(place), ...new TextEncoder().encode(name))
    place += size
  }
  const count = half(files.length)
  const end = [...whole(0x06054b50), ...whole(0), ...count, ...count, ...whole(entries.length)]
  return Uint8Array.from([...entries, ...end, ...whole(place), ...half(0)])
}
