/** Runs the function `delay` ms after a call, with that call's arguments; calls made meanwhile are dropped. */
export function throttle<Arguments extends unknown[]>(
  run: (...args: Arguments) => void,
  delay: number,
): (...args: Arguments) => void {
  let pending = false
  return (...args) => {
    if (pending) return
    pending = true
    setTimeout(() => {
      pending = false
      run(...args)
    }, delay)
  }
}
