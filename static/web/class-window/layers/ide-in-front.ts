import { type ComputedRef, computed, type InjectionKey, inject } from 'vue'

/** The page tells it to everything in its layers. */
export const ideIsInFront: InjectionKey<ComputedRef<boolean>> = Symbol('IDE is in front')

/** Whether the student has a dialog of the IDE, or its stage alone, before them: what lies over its frame makes way. */
export function useIdeInFront(): ComputedRef<boolean> {
  return inject(ideIsInFront, () => computed(() => false), true)
}
