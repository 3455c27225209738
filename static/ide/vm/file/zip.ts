import { nextTurn } from '#common/next-turn'
import { layOut, type Packed } from '#common/zip-layout'
import { crc32 } from '../crc32'

/** Files by their names. */
export type Members = Record<string, Uint8Array<ArrayBuffer>>

/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i
/** So many bytes are compressed in a moment. */
const portion = 64_000

/** Packs a file in portions, so that a running program does not stutter. */
export async function pack(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
  const sum = crc32(content)
  const isCompressed = !compressed.test(name)
  const stored = isCompressed ? await deflate(content) : content
  return layOut(name, { stored, isCompressed, size: content.length, sum })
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
