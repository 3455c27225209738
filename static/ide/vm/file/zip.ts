import { nextTurn } from '#common/next-turn'
import { crc32 } from '../crc32'

/** Files by their names. */
export type Members = Record<string, Uint8Array<ArrayBuffer>>

/** A file as it lies in an archive. */
interface Packed {
  name: string
  /** Header and content. The browser has them already when the archive is put together and sent. */
  data: Blob
  /** What the header says, and the archive's directory again. */
  facts: number[]
}

/** Compressed already: a second time takes long and gains nothing. */
const compressed = /\.(png|jpe?g|gif|mp3)$/i
/** So many bytes are compressed in a moment. Saving must not make a running program stutter. */
const portion = 64_000

/** Pictures and sounds never change, and are saved again and again. */
const known = new WeakMap<Uint8Array, Packed>()

const half = (value: number) => [value & 255, (value >>> 8) & 255]
const whole = (value: number) => [...half(value), ...half(value >>> 16)]

async function pack(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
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
  return { name, data: new Blob([header, stored]), facts }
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

async function packOnce(name: string, content: Uint8Array<ArrayBuffer>): Promise<Packed> {
  const before = known.get(content)
  if (before?.name === name) return before
  const packed = await pack(name, content)
  known.set(content, packed)
  return packed
}

/** Many pieces in one, by the first of them: the browser takes long to put them together. */
const joined = new WeakMap<Blob, { pieces: Blob[]; whole: Blob }>()

function join(pieces: Blob[]): Blob {
  const [first] = pieces
  const before = first && joined.get(first)
  if (before?.pieces.length === pieces.length && pieces.every((piece, at) => piece === before.pieces[at]))
    return before.whole
  const whole = new Blob(pieces)
  if (first) joined.set(first, { pieces, whole })
  return whole
}

/** Packs anew what a save will need, while the page has nothing else to do. Tablets cannot tell when that is. */
export function packAhead(members: Members): void {
  const files = Object.entries(members)
  for (const [, content] of files) known.delete(content)
  const packed: Promise<Packed>[] = []
  const work = (deadline: IdleDeadline) => {
    while (packed.length < files.length && deadline.timeRemaining() > 3) {
      const file = packOnce(...files[packed.length]!)
      // What fails here is tried again by the save, which tells of it.
      file.catch(() => {})
      packed.push(file)
    }
    if (packed.length < files.length) requestIdleCallback(work)
    else
      Promise.all(packed)
        .then(all => join(all.map(({ data }) => data)))
        .catch(() => {})
  }
  globalThis.requestIdleCallback?.(work)
}

/** Makes an archive of files. Only the first is expected to change from one time to the next. */
export async function zipMembers(members: Members): Promise<Blob> {
  const files: Blob[] = []
  const directory: number[] = []
  let place = 0
  let unseen = 0

  for (const [name, content] of Object.entries(members)) {
    if (!known.has(content)) unseen += content.length
    if (unseen > 32 * portion) {
      unseen = 0
      await nextTurn()
    }
    const { data, facts } = await packOnce(name, content)
    files.push(data)
    // Made by version 2.0, without a remark, on the first disk, with no attributes.
    directory.push(...whole(0x02014b50), ...half(20), ...facts, ...[0, 0, 0].flatMap(half), ...whole(0))
    directory.push(...whole(place), ...new TextEncoder().encode(name))
    place += data.size
  }
  const count = half(files.length)
  const end = [...whole(0x06054b50), ...whole(0), ...count, ...count, ...whole(directory.length)]
  const last = Uint8Array.from([...directory, ...end, ...whole(place), ...half(0)])
  return new Blob([...files.slice(0, 1), join(files.slice(1)), last], { type: 'application/zip' })
}
