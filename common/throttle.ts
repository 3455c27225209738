/** Runs the function once, `delay` milliseconds after the first call, and drops the calls made meanwhile. */
export function throttle<Arguments extends unknown[]>(
  run: (...args: Arguments) => void,
  delay: number,
): (...args: Arguments) => void {
  let waiting = false
  return (...args) => {
    if (waiting) return
    waiting = true
    setTimeout(() => {
      waiting = false
      run(...args)
    }, delay)
  }
}
