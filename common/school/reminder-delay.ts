import { now, parseTime } from '../clock'

const minute = 60_000
/** A lesson further away gets its reminder from a later look. */
const horizon = 48 * 60 * minute

/**
 * Milliseconds until a student is reminded of a lesson: half an hour before its start, and at once when the current
 * one is within the hour. Undefined: not by this look. A service may name a lesson the current one hours ahead.
 */
export function reminderDelay(bookTime: string, slot: 'current' | 'next'): number | undefined {
  const left = parseTime(bookTime) - now()
  if (slot === 'current' && left <= 60 * minute) return 0
  const delay = left - 30 * minute
  return delay <= horizon ? Math.max(delay, 0) : undefined
}
