const twoDigits = (value: number) => String(value).padStart(2, '0')

/** A length of time as "MM:SS", from one hour on as "HH:MM:SS". Seconds are rounded up. */
export function formatClock(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  const rest = Math.min(59, Math.ceil(seconds % 60))
  return [...(hours > 0 ? [hours] : []), minutes, rest].map(twoDigits).join(':')
}

/** Whole seconds as "MM:SS", however many minutes there are. */
export const formatMinutes = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map(twoDigits).join(':')
