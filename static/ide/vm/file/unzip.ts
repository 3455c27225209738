import { crc32 } from '../crc32'
import { Unpacking } from './unpacking'

/** Stands for a number that is written in the longer form. */
const elsewhere = 0xffffffff

/**
 * The members of an archive, unless it is damaged. What is not compressed stays where it lies: copies of a large work
 * take long.
 */
export async function unzipMembers(
  archive: Uint8Array<ArrayBuffer>,
  unpacking = new Unpacking(),
): Promise<Map<string, Uint8Array<ArrayBuffer>>> {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.byteLength)
  const half = (at: number) => view.getUint16(at, true)
  const whole = (at: number) => view.getUint32(at, true)
  const long = (at: number) => Number(view.getBigUint64(at, true))
  const piece = (at: number, size: number) => {
    if (at + size > archive.length) throw new Error('the archive is not complete')
    return archive.subarray(at, at + size)
  }
  let end = archive.length - 22
  // A remark may follow the end of the directory.
  while (end >= 0 && whole(end) !== 0x06054b50) end--
  if (end < 0) throw new Error('the archive has no end')

  /** Size and place of an entry's content. Packers may write any number in a longer form, behind the name. */
  const extentOf = (entry: number) => {
    const start = entry + 46 + half(entry + 28)
    const stop = start + half(entry + 30)
    let further = start
    while (further < stop && half(further) !== 1) further += 4 + half(further + 2)
    let at = further + 4
    const [, size, place] = [24, 20, 42].map(field => {
      const value = whole(entry + field)
      if (value !== elsewhere || further >= stop) return value
      at += 8
      return long(at - 8)
    })
    return { size: size!, place: place! }
  }

  let [left, entry] = [half(end + 10), whole(end + 16)]
  if (end >= 20 && whole(end - 20) === 0x07064b50) {
    const longEnd = long(end - 12)
    left = long(longEnd + 32)
    entry = long(longEnd + 48)
  }
  const members = new Map<string, Uint8Array<ArrayBuffer>>()
  for (; left > 0; left--) {
    const name = new TextDecoder().decode(piece(entry + 46, half(entry + 28)))
    const { size, place } = extentOf(entry)
    const sameName = new TextDecoder().decode(piece(place + 30, half(place + 26)))
    if (name !== sameName) throw new Error('the archive is damaged')
    const content = piece(place + 30 + half(place + 26) + half(place + 28), size)
    const isPacked = half(entry + 10) !== 0
    const bytes = isPacked ? await unpacking.inflate(content, 'deflate-raw') : content
    // The directory may name the same bytes again and again.
    if (!isPacked) await unpacking.count(bytes)
    if (crc32(bytes) !== whole(entry + 16)) throw new Error('the archive is damaged')
    members.set(name, bytes)
    entry += 46 + half(entry + 28) + half(entry + 30) + half(entry + 32)
  }
  // The directory goes on behind what should be its end.
  if (whole(entry) === 0x02014b50) throw new Error('the archive is damaged')
  return members
}
