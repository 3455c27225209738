import { createHash } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Stored objects, one file each, and the parts of uploads that are still going on. */
export class Objects {
  readonly #uploads = new Map<string, Map<number, Buffer>>()
  #lastUpload = 0

  constructor(readonly folder: string) {
    mkdirSync(folder, { recursive: true })
  }

  /** Keys hold slashes and come from outside, so files are named by the key's sum. */
  #file(key: string): string {
    return join(this.folder, createHash('sha256').update(key).digest('hex'))
  }

  write(key: string, content: Buffer | Buffer[]): Promise<void> {
    return writeFile(this.#file(key), content)
  }

  read(key: string): Promise<Buffer | undefined> {
    return readFile(this.#file(key)).catch(() => undefined)
  }

  begin(): string {
    const id = `upload-${++this.#lastUpload}`
    this.#uploads.set(id, new Map())
    return id
  }

  /** False when the upload is unknown. */
  addPart(upload: string, number: number, content: Buffer): boolean {
    return Boolean(this.#uploads.get(upload)?.set(number, content))
  }

  async complete(upload: string, key: string): Promise<boolean> {
    const parts = this.#uploads.get(upload)
    if (!parts) return false
    const ordered = [...parts].sort(([a], [b]) => a - b)
    await this.write(
      key,
      ordered.map(([, content]) => content),
    )
    this.#uploads.delete(upload)
    return true
  }
}

export function etag(content: Buffer): string {
  return `"${createHash('md5').update(content).digest('hex').toUpperCase()}"`
}
