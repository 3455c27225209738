/** The class client reads some of these, and the next version of the portal all: they stay as they are. */
type StoredName = 'installIng' | 'noviceGuide' | 'tl_qr_code_url' | 'tlInfo' | 'token' | 'user' | 'zIreru_ver'

/** Values over local storage, as JSON text under the key itself. */
export const pageStore = {
  get(key: StoredName): unknown {
    try {
      return JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },
  set(key: StoredName, value: unknown): void {
    localStorage.setItem(key, JSON.stringify(value))
  },
  remove(key: StoredName): void {
    localStorage.removeItem(key)
  },
}
