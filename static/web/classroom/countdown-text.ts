import { timeFilter } from '#common/time-text'

/** The time until a lesson as a clock that runs backwards. */
export function countdownText(seconds: number): string {
  if (seconds >= 86400) return timeFilter(seconds, 'd天 hh:mm:ss')
  return timeFilter(seconds, seconds >= 3600 ? 'hh:mm:ss' : 'mm:ss')
}
