export interface SpeedWatch {
  /** Bytes received so far. */
  received: number
  end(): void
}

const interval = 30_000

/** Looks every 30 s whether a download was slower than so many bytes a second, and reports it once. */
export function watchSpeed(least: number, onSlow: () => void): SpeedWatch {
  let last = 0
  const watch: SpeedWatch = { received: 0, end: () => clearInterval(timer) }
  const timer = setInterval(() => {
    const speed = (watch.received - last) / (interval / 1000)
    last = watch.received
    if (speed >= least) return
    watch.end()
    onSlow()
  }, interval)
  return watch
}
