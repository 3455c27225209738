import type { Pin } from '../pins'

/** C++ that stands in a sketch only when a block needs it. */
export interface Support {
  code: string
  /** Names of what it uses itself. */
  needs?: readonly string[]
  pins?: readonly Pin[]
  /** Lines at the start of the program. */
  setup?: readonly string[]
}

export type Supports = Record<string, Support>
