import { promisify } from 'node:util'
import { crc32, deflateRaw, inflateRaw } from 'node:zlib'
import { strFromU8, type UnzipFileInfo, unzip } from 'fflate'
import { directoryOf, layOut, type Packed } from '#common/zip-layout'

/** Files by their names; a name with "/" at its end is a folder. */
export type Files = Record<string, Uint8Array>

const mostBytes = 500_000_000

// They work in one of the threads that the process has, one file after the other: others need those threads, too.
const [deflate, inflate] = [promisify(deflateRaw), promisify(inflateRaw)]

const bytesOf = ({ buffer, byteOffset, length }: Buffer<ArrayBuffer>) =>
  new Uint8Array(buffer, byteOffset, length)

export async function pack(files: Files): Promise<Uint8Array> {
  const packed: Packed[] = []
  for (const [name, bytes] of Object.entries(files)) {
    const isCompressed = bytes.length > 0
    const stored = isCompressed ? bytesOf(await deflate(bytes)) : new Uint8Array()
    packed.push(layOut(name, { stored, isCompressed, size: bytes.length, sum: crc32(bytes) }))
  }
  return bytesOf(Buffer.concat([...packed.flatMap(({ data }) => data), directoryOf(packed)]))
}

/**
 * The files of a project archive. One whose only entry is a folder, as ours are, stands for what is in that folder.
 * Damaged and oversized archives fail, and those with links or with names that lead elsewhere.
 */
export async function unpack(archive: Uint8Array): Promise<Files> {
  const entries = entriesOf(archive)
  if (entries.some(({ isLink }) => isLink)) throw new Error('The archive holds links')
  const contents = await contentsOf(archive)
  const size = contents.reduce((sum, { originalSize, size }) => sum + Math.max(originalSize, size), 0)
  if (size > mostBytes) throw new Error('The archive is too large')
  // Of two files with one name the later one counts.
  const unpacked = new Map<string, Uint8Array>()
  for (const [index, { name, place, sum }] of entries.entries()) {
    const { compression, originalSize, size } = contents[index]!
    const stored = archive.subarray(place, place + size)
    const bytes = compression
      ? bytesOf(await inflate(stored, { maxOutputLength: originalSize || 1 }))
      : stored
    if (crc32(bytes) !== sum) throw isDamaged()
    unpacked.set(name, bytes)
  }
  const files: Files = Object.fromEntries(unpacked)
  const tops = new Set(Object.keys(files).map(name => name.split('/')[0]!))
  const [top] = tops
  const inFolder = tops.size === 1 && !Object.hasOwn(files, top!)
  if (!inFolder) return files
  return Object.fromEntries(
    Object.entries(files)
      .map(([name, bytes]) => [name.slice(top!.length + 1), bytes] as const)
      .filter(([name]) => name !== ''),
  )
}

interface Entry {
  name: string
  /** Where its content begins. */
  place: number
  /** Of its content. */
  sum: number
  isLink: boolean
}

const isDamaged = () => new Error('The archive is damaged')

/** How the files lie in the archive, in the order of its directory. */
async function contentsOf(archive: Uint8Array): Promise<UnzipFileInfo[]> {
  const contents: UnzipFileInfo[] = []
  const filter = (content: UnzipFileInfo) => {
    contents.push(content)
    return false
  }
  await new Promise<void>((done, fail) => unzip(archive, { filter }, error => (error ? fail(error) : done())))
  return contents
}

/** What an archive says of its files. They hold their names themselves too. */
function entriesOf(archive: Uint8Array): Entry[] {
  const data = new DataView(archive.buffer, archive.byteOffset, archive.byteLength)
  const nameAt = (flags: number, length: number, place: number) => {
    const bytes = archive.subarray(place, place + data.getUint16(length, true))
    return strFromU8(bytes, !(data.getUint16(flags, true) & 0x800))
  }
  let end = archive.length - 22
  while (end >= 0 && data.getUint32(end, true) !== 0x06054b50) end--
  if (end < 0) throw isDamaged()
  const entries: Entry[] = []
  let place = data.getUint32(end + 16, true)
  while (data.getUint32(place, true) === 0x02014b50) {
    const name = nameAt(place + 8, place + 28, place + 46)
    const own = data.getUint32(place + 42, true)
    if (name !== nameAt(own + 6, own + 26, own + 30)) throw isDamaged()
    const sum = data.getUint32(place + 16, true)
    // Links are marked by the kind of file that Unix notes there.
    const isLink = data.getUint32(place + 38, true) >>> 28 === 0xa
    const start = own + 30 + data.getUint16(own + 26, true) + data.getUint16(own + 28, true)
    entries.push({ name, place: start, sum, isLink })
    place +=
      46 +
      data.getUint16(place + 28, true) +
      data.getUint16(place + 30, true) +
      data.getUint16(place + 32, true)
  }
  if (entries.length !== data.getUint16(end + 8, true)) throw isDamaged()
  return entries
}
