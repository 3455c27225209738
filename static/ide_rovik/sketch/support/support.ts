import type { Pin } from '../pins'

/** C++ that stands in a sketch only when a block needs it. */
export interface Support {
  /** Its types come before all functions: compilers of sketches declare those at the place of the first one. */
  types?: string
  code?: string
  /** Names of what it uses itself. */
  needs?: readonly string[]
  pins?: readonly Pin[]
  /** Lines at the start of the program. */
  setup?: readonly string[]
}

export type Supports = Record<string, Support>
