import { unzip, zip } from 'fflate'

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
  if (holdsLinks(archive)) throw new Error('The archive holds links')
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
      (error, entries) => (error ? fail(error) : done(entries)),
    ),
  )
  if (size > mostBytes) throw new Error('The archive is too large')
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

/** Archives mark links in their directory, by the kind of file that Unix notes there. */
function holdsLinks(archive: Uint8Array): boolean {
  const data = new DataView(archive.buffer, archive.byteOffset, archive.byteLength)
  let end = archive.length - 22
  while (end >= 0 && data.getUint32(end, true) !== 0x06054b50) end--
  if (end < 0) return false
  let place = data.getUint32(end + 16, true)
  while (place + 46 <= end && data.getUint32(place, true) === 0x02014b50) {
    const kind = data.getUint32(place + 38, true) >>> 28
    if (kind === 0xa) return true
    place +=
      46 +
      data.getUint16(place + 28, true) +
      data.getUint16(place + 30, true) +
      data.getUint16(place + 32, true)
  }
  return false
}
