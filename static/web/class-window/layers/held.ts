import { type ComputedRef, computed, type InjectionKey, inject, watch } from 'vue'

/** The page tells it to everything in a layer. */
export const layerIsHeld: InjectionKey<ComputedRef<boolean>> = Symbol('layer is held')

/** Whether something above has the student's attention: films and clocks wait meanwhile. */
export function useHeld(): ComputedRef<boolean> {
  return inject(layerIsHeld, () => computed(() => false), true)
}

/** Resolves as soon as nothing holds the layer. */
export function whenFree(held: ComputedRef<boolean>): Promise<void> {
  return new Promise(done => {
    if (!held.value) return done()
    const stop = watch(held, () => {
      stop()
      done()
    })
  })
}
