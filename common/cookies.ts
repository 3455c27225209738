/** Cookies of the whole origin, as texts. */
export function readCookie(name: string): string | undefined {
  const entry = document.cookie.split('; ').find(pair => pair.startsWith(`${name}=`))
  return entry && decodeURIComponent(entry.slice(name.length + 1))
}

/** @param days how long the browser keeps it; without it until the browser ends */
export function writeCookie(name: string, value: string, days?: number): void {
  const age = days === undefined ? '' : `; max-age=${days * 86400}`
  // biome-ignore lint/suspicious/noDocumentCookie: readers need the value at once
  document.cookie = `${name}=${encodeURIComponent(value)}; path=/; samesite=lax${age}`
}

export function removeCookie(name: string): void {
  writeCookie(name, '', 0)
}
