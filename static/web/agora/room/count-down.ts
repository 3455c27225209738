import { now, parseTime } from '#common/clock'
import { Watched } from '../../class-window/watched'

/** Counts down to the lesson's booked start. */
export class CountDown extends Watched {
  isRunning = false
  /** In seconds. */
  left = 0
  private ticking: ReturnType<typeof setInterval> | undefined

  /** @param start as local time; one that has come is over at once @param over the start has come */
  begin(start: string, over: () => void): void {
    this.stop()
    const tick = () => {
      this.left = Math.max(0, Math.floor(parseTime(start) / 1000) - Math.floor(now() / 1000))
      if (this.left) return
      this.stop()
      over()
    }
    this.isRunning = true
    this.ticking = setInterval(tick, 1000)
    tick()
  }

  stop(): void {
    this.isRunning = false
    clearInterval(this.ticking)
  }
}
