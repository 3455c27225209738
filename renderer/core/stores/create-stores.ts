import { createPinia, type PiniaPluginContext, type StateTree } from 'pinia'
import { $EventBus } from '../event-bus'

declare module 'pinia' {
  interface DefineStoreOptionsBase<S extends StateTree, Store> {
    /** State of the computer, which stays when the student leaves. All other state starts anew for the next one. */
    keeps?: (keyof S)[]
  }
}

/** The portal's stores. Each forgets by itself when the student leaves: no child's data ever shows to another. */
export const createStores = () => createPinia().use(forgetStudent)

function forgetStudent({ store, options }: PiniaPluginContext): void {
  if (!options.state && Object.keys(store.$state).length)
    throw new Error(`The store "${store.$id}" could not forget: it needs a \`state\` function`)
  const keeps = (options.keeps ?? []) as string[]
  $EventBus.on('studentLeft', () => {
    const kept = Object.fromEntries(keeps.map(key => [key, store.$state[key]]))
    store.$reset()
    store.$patch(state => Object.assign(state, kept))
  })
}
