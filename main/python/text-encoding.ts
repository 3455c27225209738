import { isUtf8 } from 'node:buffer'
import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'

/** Older Chinese systems write texts in GBK, and Python on a Chinese Windows takes every text for one unless told otherwise. */
function isGbk(bytes: Uint8Array): boolean {
  // Pictures and sounds are no texts.
  if (isUtf8(bytes) || bytes.includes(0)) return false
  try {
    new TextDecoder('gbk', { fatal: true }).decode(bytes)
    return true
  } catch {
    return false
  }
}

let codes: Map<string, number[]> | undefined

/** The two bytes of each character. The platform only decodes GBK. */
function gbkCodes(): Map<string, number[]> {
  const decoder = new TextDecoder('gbk')
  const found = new Map<string, number[]>()
  for (let first = 0x81; first <= 0xfe; first++)
    for (let second = 0x40; second <= 0xfe; second++) {
      const character = decoder.decode(Uint8Array.of(first, second))
      if (character.length === 1 && character !== '\ufffd' && !found.has(character))
        found.set(character, [first, second])
    }
  return found
}

/** Undefined when the text has characters that GBK lacks. */
function encodeGbk(text: string): Uint8Array | undefined {
  codes ??= gbkCodes()
  const bytes: number[] = []
  for (const character of text) {
    const code = character < '\x80' ? [character.charCodeAt(0)] : codes.get(character)
    if (!code) return undefined
    bytes.push(...code)
  }
  return Uint8Array.from(bytes)
}

/** Python reads a program as one of the comments that it begins with says, and without such a one as UTF-8. */
const declaration = /^(?:[ \t\f\r]*(?:#[^\n]*)?\n)?[ \t\f]*#.*?coding[:=][ \t]*([-\w.]+)/
const declared = (program: string) => (declaration.exec(program)?.[1] ?? 'utf-8').toLowerCase()
const gbkNames = ['gbk', 'gb2312', 'gb18030', 'cp936']

/** A text as whoever reads the file expects it: a program as it says itself, any other file as it was before. */
export function encodeText(text: string, name: string, before: Uint8Array): Uint8Array {
  const wantsGbk = name.endsWith('.py') ? gbkNames.includes(declared(text)) : isGbk(before)
  return (wantsGbk && encodeGbk(text)) || new TextEncoder().encode(text)
}

/** A program in GBK as Python can read it; undefined for one that needs no change. */
export function programInUtf8(bytes: Uint8Array): Uint8Array | undefined {
  if (!isGbk(bytes)) return undefined
  const text = new TextDecoder('gbk').decode(bytes)
  return /^utf[-_]?8/.test(declared(text)) ? new TextEncoder().encode(text) : undefined
}

/** Nobody writes longer texts for a program by hand. */
const longest = 1_000_000

/** Whether programs in a folder have texts to read that came in GBK. */
export async function holdsGbk(folder: string): Promise<boolean> {
  for (const name of await readdir(folder, { recursive: true })) {
    const file = join(folder, name)
    const found = name.endsWith('.py') ? undefined : await stat(file).catch(() => undefined)
    if (found?.isFile() && found.size <= longest && isGbk(await readFile(file))) return true
  }
  return false
}
