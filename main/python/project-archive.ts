import { crc32 } from 'node:zlib'
import { strFromU8, unzip, zip } from 'fflate'

/** Files by their names; a name with "/" at its end is a folder. */
export type Files = Record<string, Uint8Array>

const mostBytes = 500_000_000

export function pack(files: Files): Promise<Uint8Array> {
  return new Promise((done, fail) => zip(files, (error, archive) => (error ? fail(error) : done(archive))))
}

/**
 * The files of a project archive. One whose only entry is a folder, as ours are, stands for what is in that folder.
 * Damaged and oversized archives fail, and those with links or with names that lead elsewhere.
 */
export async function unpack(archive: Uint8Array): Promise<Files> {
  const entries = directoryOf(archive)
  if (entries.some(({ isLink }) => isLink)) throw new Error('The archive holds links')
  let size = 0
  const files = await new Promise<Files>((done, fail) =>
    unzip(
      archive,
      {
        filter({ originalSize }) {
          size += originalSize
          return size <= mostBytes
        },
      },
      (error, unpacked) => (error ? fail(error) : done(unpacked)),
    ),
  )
  if (size > mostBytes) throw new Error('The archive is too large')
  // Of two files with one name the later one counts.
  const sums = new Map(entries.map(({ name, sum }) => [name, sum]))
  for (const [name, bytes] of Object.entries(files)) if (crc32(bytes) !== sums.get(name)) throw isDamaged()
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
  /** Of its content. */
  sum: number
  isLink: boolean
}

const isDamaged = () => new Error('The archive is damaged')

/** What an archive says of its files. They hold their names themselves too. */
function directoryOf(archive: Uint8Array): Entry[] {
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
    entries.push({ name, sum, isLink: data.getUint32(place + 38, true) >>> 28 === 0xa })
    place +=
      46 +
      data.getUint16(place + 28, true) +
      data.getUint16(place + 30, true) +
      data.getUint16(place + 32, true)
  }
  if (entries.length !== data.getUint16(end + 8, true)) throw isDamaged()
  return entries
}
