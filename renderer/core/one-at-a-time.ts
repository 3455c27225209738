/** The function, passing over calls while an earlier one is at work: children press twice. */
export function oneAtATime<Arguments extends unknown[]>(
  run: (...args: Arguments) => Promise<unknown> | undefined,
): (...args: Arguments) => Promise<void> {
  let running = false
  return async (...args) => {
    if (running) return
    running = true
    try {
      await run(...args)
    } finally {
      running = false
    }
  }
}
