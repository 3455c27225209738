import { shallowReactive } from 'vue'

/**
 * Whoever holds such an object holds it as the page watches it, also the object itself. It watches its own fields; what
 * pages watch deeper down says so itself.
 */
export class Watched {
  constructor() {
    // biome-ignore lint/correctness/noConstructorReturn: a change of what the page does not watch would show nowhere
    return shallowReactive(this) as this
  }
}
