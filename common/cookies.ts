import { hasRelay } from './relay'

/**
 * Cookies of the whole origin, as texts. A browser hands the cookies of this computer's address to the pages of every
 * port, so the desktop client's pages keep theirs in the local store, which is the origin's own.
 */
export function readCookie(name: string): string | undefined {
  if (!hasRelay()) return readShared(name)
  const { value, until, session } = JSON.parse(localStorage.getItem(keyOf(name)) ?? '{}') as Partial<Kept>
  return (until ? until > Date.now() : session === readShared(sessionName)) ? value : undefined
}

/** @param days how long the browser keeps it; without it until the browser ends */
export function writeCookie(name: string, value: string, days?: number): void {
  if (!hasRelay()) {
    writeShared(name, value, days)
    return
  }
  const end = days === undefined ? { session: currentSession() } : { until: Date.now() + days * day }
  localStorage.setItem(keyOf(name), JSON.stringify({ value, ...end } satisfies Kept))
}

export function removeCookie(name: string): void {
  writeCookie(name, '', 0)
}

interface Kept {
  value: string
  until?: number
  /** The run of the browser with which it ends. */
  session?: string
}

const day = 86_400_000
const keyOf = (name: string) => `cookie ${name}`

/** Says nothing of the student: it only ends when the browser does. */
const sessionName = 'session'

function currentSession(): string {
  const known = readShared(sessionName)
  if (known) return known
  const fresh = crypto.randomUUID()
  writeShared(sessionName, fresh)
  return fresh
}

function readShared(name: string): string | undefined {
  const entry = document.cookie.split('; ').find(pair => pair.startsWith(`${name}=`))
  return entry && decodeURIComponent(entry.slice(name.length + 1))
}

function writeShared(name: string, value: string, days?: number): void {
  const age = days === undefined ? '' : `; max-age=${days * (day / 1000)}`
  // biome-ignore lint/suspicious/noDocumentCookie: readers need the value at once
  document.cookie = `${name}=${encodeURIComponent(value)}; path=/; samesite=lax${age}`
}
