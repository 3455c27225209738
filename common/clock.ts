/**
 * The service's time. Every rule about lessons reads `now()`, since a child's clock may be wrong, and be set right at
 * any moment. In between the page's own clock counts, which nobody can set.
 */
let known: { time: number; at: number; wall: number; isSure: boolean } | undefined

/** Milliseconds by which the computer's clock may stray from the page's own before something has happened. */
const stray = 2000
/** Milliseconds from one look at both to the next. */
const pause = 10_000

export function now(): number {
  return known ? Math.round(known.time + performance.now() - known.at) : Date.now()
}

/**
 * @param milliseconds the service's time of this moment
 * @param isSure it comes from the service itself
 */
export function setServerTime(milliseconds: number, isSure = true): void {
  known = { time: milliseconds, at: performance.now(), wall: Date.now(), isSure }
}

/** The computer's clock has been set, or the computer has slept, which the page's own clock may not count. */
function hasJumped({ at, wall }: NonNullable<typeof known>): boolean {
  return Math.abs(Date.now() - wall - (performance.now() - at)) > stray
}

/**
 * Asks the service for its time as long as it is not known, and whenever it is in doubt. Returns what ends that.
 * @param ask calls `setServerTime` with the answer
 */
export function followServerTime(ask: () => Promise<unknown>): () => void {
  let asking = false
  const timer = setInterval(async () => {
    if (asking || (known?.isSure && !hasJumped(known))) return
    asking = true
    await ask().catch(() => {})
    asking = false
  }, pause)
  return () => clearInterval(timer)
}

/**
 * Milliseconds of a date text. Year-month-day, alone or with a time behind a blank, is local time; any other text is
 * read as it stands.
 */
export function parseTime(text: string): number {
  return Date.parse(/^\d{4}-\d{1,2}-\d{1,2}( |$)/.test(text) ? text.replaceAll('-', '/') : text)
}
