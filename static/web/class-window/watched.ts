import { shallowReactive } from 'vue'

/**
 * Pages watch the fields of such an object, and whoever holds it holds it so, also the object itself.
 * What its fields hold stays as it was put in: whatever pages watch deeper down says so itself.
 */
export class Watched {
  constructor() {
    // biome-ignore lint/correctness/noConstructorReturn: a change of what the page does not watch would show nowhere
    return shallowReactive(this) as this
  }
}
