import { nextTurn } from '#common/next-turn'
import { crc32 } from '../crc32'

/** Files by their names. */
export type Members = Record<string, Uint8Array<ArrayBuffer>>

/** Content as it lies in an archive. */
interface Packed {
  /** The browser has it already when the archive is put together and sent. */
  data: Blob
  /** 0 leaves the content as it is, 8 is DEFLATE. */
  method: 0 | 8
  sum: number
}

/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i
/** So many bytes are compressed in a moment. Saving must not make a running program stutter. */
const portion = 64_000

/** Pictures and sounds never change, and are saved again and again. */
const known = new WeakMap<Uint8Array, Packed>()

async function pack(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
  const sum = crc32(content)
  if (compressed.test(name)) return { data: new Blob([content]), method: 0, sum }
  const stream = new CompressionStream('deflate-raw')
  const packed = new Response(stream.readable).blob()
  const writer = stream.writable.getWriter()
  for (let at = 0; at < content.length; at += portion) {
    if (at > 0) await nextTurn()
    await writer.write(content.subarray(at, at + portion))
  }
  await writer.close()
  return { data: await packed, method: 8, sum }
}

const half = (value: number) => [value & 255, (value >>> 8) & 255]
const whole = (value: number) => [...half(value), ...half(value >>> 16)]

async function packOnce(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
  const packed = known.get(content) ?? (await pack(name, content))
  known.set(content, packed)
  return packed
}

/** Packs anew what a save will need, while the page has nothing else to do. Tablets cannot tell when that is. */
export function packAhead(members: Members): void {
  const left = Object.entries(members)
  for (const [, content] of left) known.delete(content)
  const work = (deadline: IdleDeadline) => {
    while (left.length && deadline.timeRemaining() > 3) packOnce(...left.pop()!).catch(() => {})
    if (left.length) requestIdleCallback(work)
  }
  globalThis.requestIdleCallback?.(work)
}

/** Makes an archive of files. */
export async function zipMembers(members: Members): Promise<Blob> {
  const now = new Date()
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1)
  const day = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate()
  const files: BlobPart[] = []
  const directory: number[] = []
  let place = 0
  let unseen = 0

  for (const [name, content] of Object.entries(members)) {
    if (!known.has(content)) unseen += content.length
    if (unseen > 32 * portion) {
      unseen = 0
      await nextTurn()
    }
    const { data, method, sum } = await packOnce(name, content)
    const label = new TextEncoder().encode(name)
    // Version 2.0 and names in UTF-8, without further fields.
    const facts = [
      ...[20, 0x800, method, time, day].flatMap(half),
      ...[sum, data.size, content.length].flatMap(whole),
      ...[label.length, 0].flatMap(half),
    ]
    files.push(Uint8Array.from([...whole(0x04034b50), ...facts, ...label]), data)
    // Made by version 2.0, without a remark, on the first disk, with no attributes.
    directory.push(...whole(0x02014b50), ...half(20), ...facts, ...[0, 0, 0].flatMap(half), ...whole(0))
    directory.push(...whole(place), ...label)
    place += 30 + label.length + data.size
  }
  const count = half(Object.keys(members).length)
  const end = [...whole(0x06054b50), ...whole(0), ...count, ...count, ...whole(directory.length)]
  const last = Uint8Array.from([...directory, ...end, ...whole(place), ...half(0)])
  return new Blob([...files, last], { type: 'application/zip' })
}
