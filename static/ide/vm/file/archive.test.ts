/*
 * Checks packing and unpacking down to the bytes: what zipMembers packs is read back by a second
 * unzipper and by unzipMembers, and damaged, handmade or very large archives go to unzipMembers
 * too. Places inside an archive are worked out from the fixed sizes of the ZIP format, 22 bytes
 * for the end record and 46 for a directory entry before its name. They hold only while there is
 * no closing comment and no extra directory field.
 */
import { crc32 } from 'node:zlib'
import { unzipSync, zipSync } from 'fflate'
import { expect, test, vi } from 'vitest'
import { fromBase64 } from '#common/base64'
import { zipMembers } from './archive'
import { Unpacking } from './unpacking'
import { unzipMembers } from './unzip'

/** Compared as bytes, long files would take seconds. */
const texts = (files: Record<string, Uint8Array>) =>
  Object.entries(files).map(([name, content]) => [name, new TextDecoder().decode(content)])

test('what was packed comes out again, as often as it is packed', async () => {
  const letters = (length: number) => Uint8Array.from({ length }, (_, place) => 65 + (place % 7))
  const members = {
    'project.json': letters(250_001),
    '猫.svg': letters(6),
    'photo.PNG': letters(3),
    none: letters(0),
  }
  // The second round hands over the same arrays apart from project.json, so zipMembers takes the
  // others from what it has kept and packs only the first anew.
  for (const stored of [members, { ...members, 'project.json': letters(5) }]) {
    const bytes = new Uint8Array(await (await zipMembers(stored)).arrayBuffer())
    expect(texts(unzipSync(bytes))).toEqual(texts(stored))
    const view = new DataView(bytes.buffer)
    // The end record holds the directory's start at its byte 16, which is 22 - 16 = 6 bytes before
    // the end.
    let at = view.getUint32(bytes.length - 6, true)
    for (const content of Object.values(stored)) {
      expect(view.getUint32(at + 16, true)).toBe(crc32(content))
      at += 46 + view.getUint16(at + 28, true)
    }
  }
})

test('one turned bit never gives other files', async () => {
  const stored = {
    'project.json': new TextEncoder().encode('{"a":"aaaaaaaaaaaaaaaa"}'),
    '猫.svg': Uint8Array.of(1, 2),
  }
  const bytes = new Uint8Array(await (await zipMembers(stored)).arrayBuffer())
  let refused = 0
  for (let at = 0; at < bytes.length; at++) {
    const damaged = bytes.slice()
    // The bit moves on with the place, bit 0 in byte 0 and bit 1 in byte 9, so all eight positions
    // get their turn.
    damaged[at]! ^= 1 << (at & 7)
    const members = await unzipMembers(damaged).catch(() => undefined)
    if (members) expect(texts(Object.fromEntries(members)), `byte ${at}`).toEqual(texts(stored))
    else refused++
  }
  // Without this count the test would also pass if damage went unnoticed.
  expect(refused).toBeGreaterThan(bytes.length / 3)
})

/** By a packer that writes sizes and places as for files above 4 GB, here `zip -fz`. */
const longNumbers =
  'UEsDBC0AAAAIAAAAIVyZ4y7i//////////8MABQAcHJvamVjdC5qc29uAQAQACsAAAAAAAAADwAAAAAAAACrVspLzE1VslJKJACU' +
  'agFQSwECHgMtAAAACAAAACFcmeMu4g8AAAD/////DAAMAAAAAAABAAAApIEAAAAAcHJvamVjdC5qc29uAQAIACsAAAAAAAAAUEsG' +
  'BiwAAAAAAAAAHgMtAAAAAAAAAAAAAQAAAAAAAAABAAAAAAAAAEYAAAAAAAAATQAAAAAAAABQSwYHAAAAAJMAAAAAAAAAAQAAAFBL' +
  'BQYAAAAAAQABAEYAAAD/////AAA='

test('a small archive may be written like a large one', async () => {
  const members = await unzipMembers(fromBase64(longNumbers))
  expect(texts(Object.fromEntries(members))).toEqual([['project.json', `{"name":"${'a'.repeat(32)}"}`]])
})

test('a small archive cannot become a very large project', async () => {
  // Each call counts with a new Unpacking, so nothing adds up between the archives. It gives the
  // members or, on failure, the message.
  const refusal = (archive: Uint8Array<ArrayBuffer>) =>
    unzipMembers(archive, new Unpacking(100_000)).catch(error => error.message)
  for (const level of [0, 9] as const) {
    const archive = zipSync({ a: new Uint8Array(60_000) }, { level })
    expect((await refusal(archive)).get('a')).toHaveLength(60_000)
    // The directory may name one file again and again.
    const end = archive.length - 22
    const start = new DataView(archive.buffer).getUint32(end + 16, true)
    const again = Buffer.concat([archive.subarray(0, end), archive.subarray(start)])
    // The total number of entries stands at byte 10 of the end record, 12 before the end. Two
    // entries of 60,000 bytes make 120,000, above the limit of 100,000.
    again.writeUInt16LE(2, again.length - 12)
    expect(await refusal(again)).toBe('the project is too large')
  }
})

test('the page goes on while a large project unpacks', async () => {
  const archive = zipSync({ film: new Uint8Array(20_000_000) }, { level: 0 })
  const wentOn = vi.fn()
  // The timer can only fire if unzipMembers gives way to the event loop; promises that settle at
  // once would not let it through.
  setTimeout(wentOn)
  await unzipMembers(archive)
  expect(wentOn).toHaveBeenCalled()
})
