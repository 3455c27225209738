/** Seconds as "minutes:seconds.hundredths", cut and never rounded. */
export function formatTime(seconds: number): string {
  // NaN fails this comparison as well and so becomes 0.
  const hundredths = seconds > 0 ? Math.floor(seconds * 100) : 0
  const whole = seconds > 0 ? Math.floor(seconds) : 0
  // 65.4 has 65 whole seconds: minute 1, second 5, then hundredth 40.
  return `${two(Math.floor(whole / 60))}:${two(whole % 60)}.${two(hundredths % 100)}`
}

function two(value: number): string {
  return String(value).padStart(2, '0')
}
