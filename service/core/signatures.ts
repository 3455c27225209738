import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { Store } from './store'

/** What a signature opens: the student's messages, or the sound and picture of a class. */
export type SignedFacility = 'messaging' | 'media'

const validity = 24 * 3_600_000

/** Signatures by which one area lets a person into another: who signs and who checks need no table of each other. */
export class Signatures {
  readonly #key: string

  constructor(
    store: Store,
    readonly now: () => number,
  ) {
    const table = store.table('signatures', () => ({ key: randomBytes(32).toString('base64url') }))
    store.changed('signatures')
    this.#key = table.key
  }

  /** @param person such as "u-1001" */
  sign(facility: SignedFacility, person: string, until = this.now() + validity): string {
    const mark = createHmac('sha256', this.#key).update(`${facility} ${person} ${until}`).digest('base64url')
    return `${until}.${mark}`
  }

  holds(facility: SignedFacility, person: unknown, signature: unknown): boolean {
    if (typeof person !== 'string' || typeof signature !== 'string') return false
    const until = Number(signature.split('.')[0])
    const right = Buffer.from(this.sign(facility, person, until))
    const given = Buffer.from(signature)
    return until > this.now() && given.length === right.length && timingSafeEqual(given, right)
  }
}
