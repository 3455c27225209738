/** What an archive's directory tells of a file. */
export interface PackedFile {
  name: string
  /** Of header and content. */
  size: number
  /** What the header says, and the directory again. */
  facts: number[]
}

/** A file as it lies in an archive. */
export interface Packed extends PackedFile {
  /** Header and content. */
  data: Uint8Array<ArrayBuffer>[]
}

interface Content {
  /** As it lies in the archive. */
  stored: Uint8Array<ArrayBuffer>
  /** Compressed with DEFLATE, or as it was. */
  isCompressed: boolean
  /** In bytes, before. */
  size: number
  /** CRC-32 of what it was before. */
  sum: number
}

const half = (value: number) => [value & 255, (value >>> 8) & 255]
const whole = (value: number) => [...half(value), ...half(value >>> 16)]

/** Puts a file's header before its content. */
export function layOut(name: string, { stored, isCompressed, size, sum }: Content): Packed {
  const now = new Date()
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1)
  const day = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate()
  const label = new TextEncoder().encode(name)
  // Version 2.0 and names in UTF-8, without further fields; 0 leaves the content as it is, 8 is DEFLATE.
  const facts = [
    ...[20, 0x800, isCompressed ? 8 : 0, time, day].flatMap(half),
    ...[sum, stored.length, size].flatMap(whole),
    ...[label.length, 0].flatMap(half),
  ]
  const header = Uint8Array.from([...whole(0x04034b50), ...facts, ...label])
  return { name, data: [header, stored], size: header.length + stored.length, facts }
}

/** What follows the files in an archive. */
export function directoryOf(files: PackedFile[]): Uint8Array<ArrayBuffer> {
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
