/** A record that screens follow. */
export class Observed<Fields extends object> {
  #fields: Fields
  readonly #listeners = new Set<() => void>()

  constructor(fields: Fields) {
    this.#fields = fields
  }

  readonly get = (): Fields => this.#fields

  set(fields: Partial<Fields>): void {
    // A new object each time, so a record taken earlier from `get` stays as it was.
    this.#fields = { ...this.#fields, ...fields }
    // Loops over a copy: listeners may subscribe or leave meanwhile without changing this round.
    for (const listener of [...this.#listeners]) listener()
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }
}
