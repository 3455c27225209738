import { clear, createStore, del, entries, get, set, type UseStore } from 'idb-keyval'

/** Keeps values on this computer, files among them; it has far more room than the local storage, and holds no page up. */
export interface OfflineStore {
  getItem<Value>(key: string): Promise<Value | undefined>
  setItem(key: string, value: unknown): Promise<void>
  removeItem(key: string): Promise<void>
  clear(): Promise<void>
  entries<Value>(): Promise<[key: string, value: Value][]>
}

/**
 * Unasked, the browser leaves it to the system when something reaches the disk. After a power cut neither the new file would
 * be there nor the one that it has replaced.
 */
const atOnce =
  (use: UseStore): UseStore =>
  (mode, act) =>
    use('readonly', ({ name, transaction: { db } }) =>
      act(db.transaction(name, mode, { durability: 'strict' }).objectStore(name)),
    )

export function createOfflineStore(name: string): OfflineStore {
  let opened: UseStore | undefined
  const store = () => (opened ??= atOnce(createStore(name, 'items')))
  return {
    getItem: key => get(key, store()),
    setItem: (key, value) => set(key, value, store()),
    removeItem: key => del(key, store()),
    clear: () => clear(store()),
    entries: () => entries(store()),
  }
}

/** What belongs to the class that the student is in; it is emptied with that class. */
export const offlineStore = createOfflineStore('website')
