import { randomBytes } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Uploaded files. Each gets a new name that nobody can guess, since browsers keep what they have seen. */
export class UploadedFiles {
  constructor(readonly folder: string) {}

  /** @param ending such as ".jpg"; answers the file's name */
  keep(content: Buffer, ending: string): string {
    const name = randomBytes(12).toString('hex') + (/^\.\w{1,8}$/.test(ending) ? ending : '')
    mkdirSync(this.folder, { recursive: true })
    writeFileSync(join(this.folder, name), content, { flush: true })
    return name
  }

  async read(name: string): Promise<Buffer | undefined> {
    if (/^[\da-f]{24}(\.\w+)?$/.test(name)) return readFile(join(this.folder, name)).catch(() => undefined)
  }
}
