/**
 * Keeps named values in one record under a single key, held by the desktop bridge where there is
 * one and by sessionStorage otherwise. Setting a value reads the whole record, replaces one name
 * and writes it all back.
 */
type Values = Record<string, unknown>

const key = 'globalStore'

function stored(): Values {
  // Absent, null and unparsable contents all count as an empty record.
  try {
    return JSON.parse(sessionStorage.getItem(key) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

/** Values that last for one run of the application, across reloads and re-created windows. */
export const $globalStore = {
  getItem(name: string): unknown {
    const desktop = globalThis.tavomiDesktop
    return (desktop ? desktop.getGlobal(key)?.globalStore : stored())?.[name]
  },
  setItem(name: string, value: unknown): void {
    const desktop = globalThis.tavomiDesktop
    const values = { ...(desktop ? desktop.getGlobal(key)?.globalStore : stored()), [name]: value }
    // The round trip through JSON leaves plain data without proxies or functions, just what the
    // sessionStorage branch would keep.
    if (desktop) desktop.setGlobal(key, { globalStore: JSON.parse(JSON.stringify(values)) })
    else sessionStorage.setItem(key, JSON.stringify(values))
  },
}
