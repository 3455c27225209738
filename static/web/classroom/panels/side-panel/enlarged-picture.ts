import { shallowReactive } from 'vue'

/** A picture of the class that the student has taken out of the side panel. */
export const enlarged = shallowReactive({
  kind: undefined as 'teacher' | 'local' | undefined,
  /** Where it comes from: dropped there, it goes back. */
  home: null as HTMLElement | null,
})
