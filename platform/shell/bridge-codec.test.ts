/*
 * Two codecs play the two ends: one encodes, the other decodes, and a decoded function leads back
 * to the first by its number.
 */
import { expect, test } from 'vitest'
import * as base64 from '#common/base64'
import { bridgeCodec } from './bridge-codec'

test('bytes and functions reach the other side', () => {
  const page = bridgeCodec(base64)
  const main = bridgeCodec(base64)
  const heard: unknown[] = []
  const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index % 256)
  // `part` is a view into the larger buffer, so its offset and length must be respected: only
  // bytes 1 and 2 may arrive.
  const text = page.encode([
    'run',
    { file: bytes, part: bytes.subarray(1, 3) },
    (line: string) => heard.push(line),
  ])
  const [name, { file, part }, onLine] = main.decode(text, (id, args) => page.call(id, args)) as [
    string,
    Record<string, Uint8Array>,
    (line: string) => void,
  ]
  onLine('你好')
  expect(Buffer.compare(file!, bytes)).toBe(0)
  expect([name, part, heard]).toEqual(['run', Uint8Array.of(1, 2), ['你好']])
})
