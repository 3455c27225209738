import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { Emitter } from '#common/emitter'

/** Lasting values by name in one JSON file. */
export class SettingsStore {
  readonly changes = new Emitter<{ change: [key: string, value: unknown] }>()
  #values: Record<string, unknown> = {}
  /** What the file holds is not known yet; a removed value is undefined until then. */
  #unread = true
  #retry: NodeJS.Timeout | undefined

  /** Usually something holds the file for a moment only, and whoever starts needs the values at once. */
  constructor(readonly path: string) {
    const end = performance.now() + 1000
    while (this.#unread)
      try {
        this.#read()
      } catch (error) {
        if (performance.now() > end) {
          this.#tryAgain(error)
          return
        }
        Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 50)
      }
  }

  get values(): Readonly<Record<string, unknown>> {
    return this.#values
  }

  get(key: string): unknown {
    return this.#values[key]
  }

  /** Undefined removes the key. */
  set(key: string, value: unknown): void {
    const { [key]: _, ...others } = this.#values
    this.#write(value === undefined && !this.#unread ? others : { ...others, [key]: value })
    this.changes.emit('change', key, value)
  }

  clear(): void {
    const keys = Object.keys(this.#values)
    this.#unread = false
    this.#write({})
    for (const key of keys) this.changes.emit('change', key, undefined)
  }

  #read(): void {
    const stored = readRecord(this.path)
    const changed = this.#values
    const entries = Object.entries({ ...stored, ...changed })
    this.#values = Object.fromEntries(entries.filter(([, value]) => value !== undefined))
    this.#unread = false
    for (const [key, value] of Object.entries(stored))
      if (!(key in changed)) this.changes.emit('change', key, value)
  }

  #write(values: Record<string, unknown>): void {
    this.#values = values
    this.#save()
  }

  /** A virus scanner may hold the file, or the disk be full for a while: tried again until it succeeds. */
  #save(): void {
    try {
      if (this.#unread) this.#read()
      mkdirSync(dirname(this.path), { recursive: true })
      // Written beside and renamed: a crash leaves the old file or the new one.
      writeFileSync(`${this.path}.new`, JSON.stringify(this.#values, null, 2), { mode: 0o600, flush: true })
      renameSync(`${this.path}.new`, this.path)
      clearTimeout(this.#retry)
      this.#retry = undefined
    } catch (error) {
      this.#tryAgain(error)
    }
  }

  #tryAgain(error: unknown): void {
    if (!this.#retry) console.error(`${this.path}：${(error as Error).message}`)
    clearTimeout(this.#retry)
    this.#retry = setTimeout(() => this.#save(), 1000)
  }

  /** The last chance for what could not be written yet. */
  flush(): void {
    if (this.#retry) this.#save()
    clearTimeout(this.#retry)
  }
}

/** A file that is missing or damaged counts as empty; one that cannot be read now is a failure. */
function readRecord(path: string): Record<string, unknown> {
  try {
    const values = JSON.parse(readFileSync(path, 'utf8'))
    return values && typeof values === 'object' && !Array.isArray(values) ? values : {}
  } catch (error) {
    if (error instanceof SyntaxError || (error as NodeJS.ErrnoException).code === 'ENOENT') return {}
    throw error
  }
}
