/** What a byte adds to the sum, by how many bytes follow it within a step. */
const tables = Array.from({ length: 4 }, () => new Int32Array(256))
for (let byte = 0; byte < 256; byte++) {
  let sum = byte
  for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? (sum >>> 1) ^ 0xedb88320 : sum >>> 1
  tables[0]![byte] = sum
}
for (let step = 1; step < 4; step++)
  for (let byte = 0; byte < 256; byte++) {
    const before = tables[step - 1]![byte]!
    tables[step]![byte] = tables[0]![before & 255]! ^ (before >>> 8)
  }
const [last, third, second, first] = tables as [Int32Array, Int32Array, Int32Array, Int32Array]

/** The sum by which PNG files and archives tell damaged bytes; four of them in a step. */
export function crc32(bytes: Uint8Array, start = 0, end = bytes.length): number {
  let sum = -1
  let at = start
  for (; at + 4 <= end; at += 4) {
    sum ^= bytes[at]! | (bytes[at + 1]! << 8) | (bytes[at + 2]! << 16) | (bytes[at + 3]! << 24)
    sum = first[sum & 255]! ^ second[(sum >>> 8) & 255]! ^ third[(sum >>> 16) & 255]! ^ last[sum >>> 24]!
  }
  for (; at < end; at++) sum = last[(sum ^ bytes[at]!) & 255]! ^ (sum >>> 8)
  return ~sum >>> 0
}
