import { idePage } from './page'

/**
 * The ids are spelled so in the log store.
 * @param atOnce uploads the record now instead of with the next batch
 */
export function log(event_id: string, tags: string[], message: string, payload = {}, atOnce = false): void {
  idePage.tracker?.logger(record(event_id, tags, message, payload), atOnce)
}

export function logFailure(event_id: string, tags: string[], message: string, payload = {}): void {
  idePage.tracker?.warn(record(event_id, [...tags, 'exception'], message, payload))
}

export function record(event_id: string, tags: string[], message: string, payload = {}) {
  return { event_id, tags: ['ide', ...tags], code: 0, message, payload }
}

/** An error in words; a refused request fails with the whole reply, or with the refusal in its body. */
export function errorText(error: unknown): string {
  const { message, status, statusText } = Object(error) as Record<string, unknown>
  if (typeof message === 'string') return message
  return status ? `${status} ${statusText}` : String(error)
}
