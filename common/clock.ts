/** The service's time. Every rule about lessons reads `now()`, since a child's clock may be wrong. */
let offset = 0

export function now(): number {
  return Date.now() + offset
}

/** @param milliseconds the service's time of this moment */
export function setServerTime(milliseconds: number): void {
  offset = milliseconds - Date.now()
}

/**
 * Milliseconds of a date text. Year-month-day, alone or with a time behind a blank, is local time; any other text is
 * read as it stands.
 */
export function parseTime(text: string): number {
  return Date.parse(/^\d{4}-\d{1,2}-\d{1,2}( |$)/.test(text) ? text.replaceAll('-', '/') : text)
}
