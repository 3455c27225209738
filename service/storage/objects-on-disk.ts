import { createHash, randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { appendFile, readFile, rename, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

interface Upload {
  /** Holds the parts as they came. They are written at once, since whoever ends the upload waits. */
  file: string
  parts: { number: number; size: number }[]
  written: Promise<void>
}

/** Stored objects, one file each, and the uploads that are still going on. */
export class Objects {
  readonly #uploads = new Map<string, Upload>()

  /** Uploads that the service did not live to finish begin anew. */
  constructor(readonly folder: string) {
    const unfinished = join(folder, 'uploads')
    rmSync(unfinished, { recursive: true, force: true })
    mkdirSync(unfinished, { recursive: true })
  }

  /** Keys hold slashes and come from outside, so files are named by the key's sum. */
  #file(key: string): string {
    return join(this.folder, createHash('sha256').update(key).digest('hex'))
  }

  /** A key belongs to the student who stores something there first. False: it is somebody else's, or the school's. */
  claim(key: string, student: number): boolean {
    const owner = `${this.#file(key)}.owner`
    const known = existsSync(owner) && readFileSync(owner, 'utf8')
    if (known) return known === String(student)
    if (existsSync(this.#file(key))) return false
    writeFileSync(owner, String(student), { flush: true })
    return true
  }

  async write(key: string, content: Buffer): Promise<void> {
    const id = this.begin()
    this.addPart(id, 1, content)
    await this.complete(id, key)
  }

  read(key: string): Promise<Buffer | undefined> {
    return readFile(this.#file(key)).catch(() => undefined)
  }

  /** The id is never given again: a part may still come for an upload from before a restart. */
  begin(): string {
    const id = randomUUID()
    this.#uploads.set(id, { file: join(this.folder, 'uploads', id), parts: [], written: Promise.resolve() })
    return id
  }

  /** False when the upload is unknown. */
  addPart(id: string, number: number, content: Buffer): boolean {
    const upload = this.#uploads.get(id)
    if (!upload) return false
    upload.parts.push({ number, size: content.length })
    upload.written = upload.written.then(() => appendFile(upload.file, content, { flush: true }))
    // Whoever ends the upload hears of it.
    upload.written.catch(() => {})
    return true
  }

  /** The object is there as a whole or not at all. After a failure the upload is unknown, and begins anew. */
  async complete(id: string, key: string): Promise<boolean> {
    const upload = this.#uploads.get(id)
    if (!upload) return false
    this.#uploads.delete(id)
    await upload.written
    const size = upload.parts.reduce((sum, part) => sum + part.size, 0)
    if ((await stat(upload.file)).size !== size) return false
    if (upload.parts.some(({ number }, index) => number !== index + 1)) await sortParts(upload)
    await rename(upload.file, this.#file(key))
    return true
  }
}

/** Parts can come in any order, and again when the answer to the first time was lost. */
async function sortParts({ file, parts }: Upload): Promise<void> {
  const content = await readFile(file)
  const sorted = new Map<number, Buffer>()
  let start = 0
  for (const { number, size } of parts) sorted.set(number, content.subarray(start, (start += size)))
  const ordered = [...sorted].sort(([a], [b]) => a - b)
  await writeFile(
    file,
    ordered.map(([, part]) => part),
    { flush: true },
  )
}

export function etag(content: Buffer): string {
  return `"${createHash('md5').update(content).digest('hex').toUpperCase()}"`
}
