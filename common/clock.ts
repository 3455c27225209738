/** The service's time. Every rule about lessons reads `now()`, since a child's clock may be wrong. */
let offset = 0

export function now(): number {
  return Date.now() + offset
}

/** @param milliseconds the service's time of this moment */
export function setServerTime(milliseconds: number): void {
  offset = milliseconds - Date.now()
}
