import { createHash } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { appendFile, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

interface Upload {
  parts: Map<number, Buffer>
  file: string
  /** Parts are written as they come, since whoever ends the upload waits. Nothing once one has come out of turn. */
  written?: Promise<void>
}

/** Stored objects, one file each, and the parts of uploads that are still going on. */
export class Objects {
  readonly #uploads = new Map<string, Upload>()
  #lastUpload = 0

  constructor(readonly folder: string) {
    const unfinished = join(folder, 'uploads')
    rmSync(unfinished, { recursive: true, force: true })
    mkdirSync(unfinished, { recursive: true })
  }

  /** Keys hold slashes and come from outside, so files are named by the key's sum. */
  #file(key: string): string {
    return join(this.folder, createHash('sha256').update(key).digest('hex'))
  }

  write(key: string, content: Buffer): Promise<void> {
    return writeFile(this.#file(key), content)
  }

  read(key: string): Promise<Buffer | undefined> {
    return readFile(this.#file(key)).catch(() => undefined)
  }

  begin(): string {
    const id = `upload-${++this.#lastUpload}`
    this.#uploads.set(id, {
      parts: new Map(),
      file: join(this.folder, 'uploads', id),
      written: Promise.resolve(),
    })
    return id
  }

  /** False when the upload is unknown. */
  addPart(id: string, number: number, content: Buffer): boolean {
    const upload = this.#uploads.get(id)
    if (!upload) return false
    const { parts, file, written } = upload
    const isNext = number === parts.size + 1
    parts.set(number, content)
    upload.written = isNext ? written?.then(() => appendFile(file, content)) : undefined
    // Whoever ends the upload hears of it.
    upload.written?.catch(() => {})
    return true
  }

  async complete(id: string, key: string): Promise<boolean> {
    const upload = this.#uploads.get(id)
    if (!upload) return false
    const { parts, file, written } = upload
    if (written) {
      await written
      await rename(file, this.#file(key))
    } else {
      const ordered = [...parts].sort(([a], [b]) => a - b)
      await writeFile(
        this.#file(key),
        ordered.map(([, content]) => content),
      )
    }
    this.#uploads.delete(id)
    return true
  }
}

export function etag(content: Buffer): string {
  return `"${createHash('md5').update(content).digest('hex').toUpperCase()}"`
}
