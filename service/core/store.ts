import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Records by name, one JSON file each, written soon after a change and whole when the service ends. */
export class Store {
  readonly #tables = new Map<string, unknown>()
  readonly #timers = new Map<string, NodeJS.Timeout>()

  constructor(readonly folder: string) {}

  /** The record `name`, made by `initial` when there is none yet. Change it in place, then call `changed`. */
  table<Value extends object>(name: string, initial: () => Value): Value {
    if (!this.#tables.has(name)) {
      const file = this.#file(name)
      this.#tables.set(name, existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : initial())
    }
    return this.#tables.get(name) as Value
  }

  changed(name: string, delay = 50): void {
    if (this.#timers.has(name)) return
    const write = () => {
      try {
        this.#write(name)
      } catch (error) {
        // The disk may be full: the service goes on, and tries again.
        console.error('Records not written:', name, error)
        this.changed(name, 1000)
      }
    }
    this.#timers.set(name, setTimeout(write, delay).unref())
  }

  flush(): void {
    for (const name of [...this.#timers.keys()]) this.#write(name)
  }

  #write(name: string): void {
    clearTimeout(this.#timers.get(name))
    this.#timers.delete(name)
    // Written beside and renamed, so that a killed service leaves the old file or the new one.
    const file = this.#file(name)
    writeFileSync(`${file}.new`, JSON.stringify(this.#tables.get(name), null, 1))
    renameSync(`${file}.new`, file)
  }

  #file(name: string): string {
    return join(this.folder, `${name}.json`)
  }
}
