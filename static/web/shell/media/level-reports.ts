import { now } from '#common/clock'

const interval = 60_000

/** Passes on the highest level since the last report: the first at once, then one a minute at most. */
export function levelReports(send: (peak: number) => void): (level: number) => void {
  let peak = 0
  let last = 0
  return level => {
    peak = Math.max(peak, level)
    if (now() - last <= interval) return
    last = now()
    send(peak)
    peak = 0
  }
}
