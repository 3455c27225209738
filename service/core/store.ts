import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Records by name, one JSON file each, written soon after a change and whole when the service ends. */
export class Store {
  readonly #tables = new Map<string, unknown>()
  /** Tables whose files are behind. */
  readonly #changed = new Set<string>()
  #timer: NodeJS.Timeout | undefined

  constructor(readonly folder: string) {}

  /** The record `name`, made by `initial` when there is none yet. Change it in place, then call `changed`. */
  table<Value extends object>(name: string, initial: () => Value): Value {
    if (!this.#tables.has(name)) this.#tables.set(name, readTable(this.#file(name)) ?? initial())
    return this.#tables.get(name) as Value
  }

  changed(name: string): void {
    this.#changed.add(name)
    this.#writeLater(50)
  }

  /** Throws when something cannot be written now. The disk may be full: it is tried again until it succeeds. */
  flush(): void {
    const failures: unknown[] = []
    for (const name of this.#changed)
      try {
        this.#write(name)
      } catch (error) {
        failures.push(error)
      }
    if (!failures.length) return
    this.#writeLater(1000)
    throw failures[0]
  }

  #writeLater(delay: number): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined
      try {
        this.flush()
      } catch (error) {
        console.error('Records not written:', error)
      }
    }, delay).unref()
  }

  #write(name: string): void {
    // Written beside and renamed: a killed service or a power cut leaves the old file or the new one.
    const file = this.#file(name)
    const text = JSON.stringify(this.#tables.get(name), null, 1)
    // Logins are among the records: other accounts of this computer have no business there.
    writeFileSync(`${file}.new`, text, { mode: 0o600, flush: true })
    renameSync(`${file}.new`, file)
    this.#changed.delete(name)
  }

  #file(name: string): string {
    return join(this.folder, `${name}.json`)
  }
}

/** A damaged file is set aside, for whoever can mend it: the service must start. */
function readTable(file: string): unknown {
  if (!existsSync(file)) return
  const text = readFileSync(file, 'utf8')
  try {
    const table = JSON.parse(text)
    if (table && typeof table === 'object') return table
  } catch {
    // Not written whole.
  }
  const aside = `${file}.${Date.now()}.damaged`
  renameSync(file, aside)
  console.error(`Damaged records, set aside: ${aside}`)
}
