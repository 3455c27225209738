/*
 * Keeps a table from token to student id in the store. The table object is changed in place, so
 * each change is followed by `store.changed`.
 */
import { randomBytes } from 'node:crypto'
import type { Store } from './store'

const table = 'sessions'

/** Login tokens and the students they stand for. */
export class Sessions {
  readonly #students: Record<string, number>

  constructor(readonly store: Store) {
    this.#students = store.table<Record<string, number>>(table, () => ({}))
  }

  start(student: number): string {
    const token = randomBytes(24).toString('base64url')
    this.#students[token] = student
    this.store.changed(table)
    return token
  }

  studentOf(token: unknown): number | undefined {
    // Only own keys count: a token such as "constructor" would otherwise find what every object
    // inherits.
    return typeof token === 'string' && Object.hasOwn(this.#students, token)
      ? this.#students[token]
      : undefined
  }

  endOne(token: string): void {
    delete this.#students[token]
    this.store.changed(table)
  }

  /** Ends every session of the student, or all there are. */
  end(student?: number): void {
    // `Object.entries` makes a copy first, so deleting inside the loop skips no session.
    for (const [token, owner] of Object.entries(this.#students))
      if (student === undefined || owner === student) delete this.#students[token]
    this.store.changed(table)
  }
}
