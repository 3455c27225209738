/*
 * Checks in which encoding texts are written, which programs are turned into UTF-8, and when a
 * folder counts as holding GBK. The same poem in GBK bytes serves all three: it is no valid UTF-8,
 * which is what tells the two encodings apart. File names matter too, as programs follow their own
 * declaration and other files their former bytes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { encodeText, holdsGbk, programInUtf8 } from './text-encoding'

/** "床前明月光" */
const poem = Buffer.from('b4b2c7b0c3f7d4c2b9e2', 'hex')
const utf8 = Buffer.from('静夜思')

test.each<[string, string, Uint8Array, 'gbk' | 'utf-8']>([
  ['静夜思, 李白', '诗.txt', poem, 'gbk'],
  ['静夜思, 李白', '诗.txt', utf8, 'utf-8'],
  ['静夜思, 李白', '诗.txt', Buffer.of(), 'utf-8'],
  // Nothing of it may get lost.
  ['静夜思 🌙', '诗.txt', poem, 'utf-8'],
  // Python would not run it otherwise, whatever it was before.
  ['print("月")', 'a.py', poem, 'utf-8'],
  ['# -*- coding: GBK -*-\nprint("月")', 'a.py', utf8, 'gbk'],
  ['# 诗\r\n# coding=gb2312\nprint("月")', 'a.py', poem, 'gbk'],
  // Too late.
  ['print("")\n# coding=gbk\nprint("月")', 'a.py', poem, 'utf-8'],
])('%j in %s after %o is written in %s', (text, name, before, encoding) => {
  // A fatal decoder throws on bytes that don't fit, so replacement characters can't hide a wrong
  // encoding.
  expect(new TextDecoder(encoding, { fatal: true }).decode(encodeText(text, name, before))).toBe(text)
})

test.each([
  ['', true],
  ['# coding: utf-8\n', true],
  ['# coding: gbk\n', false],
  ['# coding: big5\n', false],
])('a program in GBK that begins with %j is written anew: %s', (start, isWritten) => {
  // The start is plain ASCII, the same bytes in GBK and UTF-8, so the whole is a valid GBK
  // program.
  const program = Buffer.concat([Buffer.from(`${start}# `), poem])
  const text = isWritten ? Buffer.from(`${start}# 床前明月光`) : undefined
  expect(programInUtf8(program)).toEqual(text && new Uint8Array(text))
})

test('a project holds texts in GBK, or only texts in UTF-8, programs and pictures', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-texts-'))
  mkdirSync(join(folder, '诗'))
  writeFileSync(join(folder, 'a.txt'), utf8)
  writeFileSync(join(folder, 'old.py'), poem)
  writeFileSync(join(folder, 'a.png'), Buffer.of(0x89, 0x50, 0x4e, 0x47, 0, 0xff))
  // Each file is passed over for its own reason: a.txt is valid UTF-8, old.py is a program, and
  // a.png has a zero byte.
  expect(await holdsGbk(folder)).toBe(false)
  writeFileSync(join(folder, '诗/静夜思.txt'), poem)
  expect(await holdsGbk(folder)).toBe(true)
  rmSync(folder, { recursive: true })
})
