/*
 * Builds PNG files in memory: deflated rows go between a header and an end chunk, and the black
 * picture runs through the same encoder.
 */
import { crc32, deflateSync } from 'node:zlib'

/** @param rows each with a zero before its pixels */
export function encodePng(
  [width, height]: [width: number, height: number],
  rows: Buffer,
  format: { bits: number; colour: number },
): Buffer {
  const chunk = (type: string, content: Buffer) => {
    const body = Buffer.concat([Buffer.from(type), content])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(content.length)
    // The checksum covers type and content, not the length.
    sum.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, sum])
  }
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, format.bits, format.colour, 0, 0, 0])
  header.writeUInt32BE(width)
  header.writeUInt32BE(height, 4)
  const start = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
  return Buffer.concat([
    start,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** All of one colour, in a few bytes for any size. */
export function blackPng(width: number, height: number): Buffer {
  // One bit per pixel, rounded up to bytes, plus the leading zero: 10 by 3 takes (2 + 1) * 3 = 9
  // bytes.
  return encodePng([width, height], Buffer.alloc((Math.ceil(width / 8) + 1) * height), { bits: 1, colour: 0 })
}
