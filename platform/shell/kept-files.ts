import { createHash } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { PageSession } from './browser-control'

/** Scripts, styles and pictures that the build names by what they hold. */
const namedByContent = /[\\/]scripts[\\/][^\\/]+-[\w-]{8}\.\w+$/

/**
 * Whether the browser keeps a page's file for good. Each time that it asked whether the file had changed, it would throw
 * away what it has compiled of it: half the time in which an editor opens.
 */
export function isKept(file: string): boolean {
  return namedByContent.test(file)
}

/** Sees to it that the browser forgets what it keeps when a file has changed under its name: damaged, or repaired. */
export class KeptFiles {
  readonly #now: Promise<string>
  #kept: string | undefined

  /** @param note where it is written down which files the browser has */
  constructor(
    pages: string,
    readonly note: string,
  ) {
    this.#now = state(pages)
    try {
      this.#kept = readFileSync(note, 'utf8')
    } catch {
      // The first start.
    }
  }

  /** To be waited for before a window loads its page. */
  async renew(session: PageSession): Promise<void> {
    const now = await this.#now
    if (now === this.#kept) return
    await session.send('Network.clearBrowserCache')
    this.#kept = now
    try {
      writeFileSync(this.note, now)
    } catch {
      // Something holds it: the next start does it once more.
    }
  }
}

async function state(pages: string): Promise<string> {
  const files = (await readdir(pages, { recursive: true }).catch(() => [])).filter(isKept).sort()
  const facts = files.map(async file => {
    const found = await stat(join(pages, file)).catch(() => undefined)
    return `${file} ${found?.size} ${found?.mtimeMs}`
  })
  return createHash('sha256')
    .update((await Promise.all(facts)).join('\n'))
    .digest('hex')
}
