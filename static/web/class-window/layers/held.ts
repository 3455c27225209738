import { type ComputedRef, computed, type InjectionKey, inject } from 'vue'

/** The page tells it to everything in a layer. */
export const layerIsHeld: InjectionKey<ComputedRef<boolean>> = Symbol('layer is held')

/** Whether something above has the student's attention: films and clocks wait meanwhile. */
export function useHeld(): ComputedRef<boolean> {
  return inject(layerIsHeld, () => computed(() => false), true)
}
