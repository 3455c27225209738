import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { Emitter } from '#common/emitter'

/** Lasting values by name in one JSON file. */
export class SettingsStore {
  readonly changes = new Emitter<{ change: [key: string, value: unknown] }>()
  #values: Record<string, unknown>
  #retry: NodeJS.Timeout | undefined

  /** A file that is missing or cannot be read counts as empty. */
  constructor(readonly path: string) {
    this.#values = readRecord(path)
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
    this.#write(value === undefined ? others : { ...others, [key]: value })
    this.changes.emit('change', key, value)
  }

  clear(): void {
    const keys = Object.keys(this.#values)
    this.#write({})
    for (const key of keys) this.changes.emit('change', key, undefined)
  }

  #write(values: Record<string, unknown>): void {
    this.#values = values
    this.#save()
  }

  /** A virus scanner may hold the file, or the disk be full for a while: tried again until it succeeds. */
  #save(): void {
    try {
      mkdirSync(dirname(this.path), { recursive: true })
      // Written beside and renamed: a crash leaves the old file or the new one.
      writeFileSync(`${this.path}.new`, JSON.stringify(this.#values, null, 2), { mode: 0o600, flush: true })
      renameSync(`${this.path}.new`, this.path)
      clearTimeout(this.#retry)
      this.#retry = undefined
    } catch (error) {
      if (!this.#retry) console.error(`${this.path}：${(error as Error).message}`)
      clearTimeout(this.#retry)
      this.#retry = setTimeout(() => this.#save(), 1000)
    }
  }

  /** The last chance for what could not be written yet. */
  flush(): void {
    if (this.#retry) this.#save()
    clearTimeout(this.#retry)
  }
}

function readRecord(path: string): Record<string, unknown> {
  try {
    const values = JSON.parse(readFileSync(path, 'utf8'))
    return values && typeof values === 'object' && !Array.isArray(values) ? values : {}
  } catch {
    return {}
  }
}
