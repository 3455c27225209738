import type { PiniaPluginContext, StateTree } from 'pinia'
import { $EventBus } from '../event-bus'

declare module 'pinia' {
  interface DefineStoreOptionsBase<S extends StateTree, Store> {
    /** State of the computer, which stays when the student leaves. All other state starts anew for the next one. */
    keeps?: (keyof S)[]
  }
}

/** Every store forgets by itself when the student leaves, so that one child's data never shows to another. */
export function forgetStudent({ store, options }: PiniaPluginContext): void {
  const keeps = (options.keeps ?? []) as string[]
  $EventBus.on('studentLeft', () => {
    const kept = Object.fromEntries(keeps.map(key => [key, store.$state[key]]))
    store.$reset()
    store.$patch(state => Object.assign(state, kept))
  })
}
