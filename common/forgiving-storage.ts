/**
 * Lets pages go on where the browser cannot keep local values, or must not. Imported before anything else: some modules
 * read what is kept as soon as they are there.
 */

/** Stands in for a storage that the browser forbids: until the page goes, everything is as usual. */
class PageStorage implements Storage {
  readonly #items = new Map<string, string>()

  get length(): number {
    return this.#items.size
  }
  key(index: number): string | null {
    return [...this.#items.keys()][index] ?? null
  }
  getItem(name: string): string | null {
    return this.#items.get(name) ?? null
  }
  setItem(name: string, value: string): void {
    this.#items.set(name, String(value))
  }
  removeItem(name: string): void {
    this.#items.delete(name)
  }
  clear(): void {
    this.#items.clear()
  }
}

/** The browser forbids pages to keep anything. */
export let isStorageForbidden = false

for (const name of ['localStorage', 'sessionStorage'] as const) {
  try {
    window[name].getItem('')
  } catch {
    isStorageForbidden = true
    Object.defineProperty(window, name, { value: new PageStorage() })
  }
}

const { setItem } = Storage.prototype
Storage.prototype.setItem = function (name, value) {
  try {
    setItem.call(this, name, value)
  } catch (error) {
    // The storage is full. What was there before would be wrong.
    console.warn(`${name} cannot be kept:`, error)
    this.removeItem(name)
  }
}
