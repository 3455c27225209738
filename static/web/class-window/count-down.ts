import { now } from '#common/clock'
import { Watched } from './watched'

/** Counts the seconds to a moment, by the school's clock: a computer that sleeps holds up the timer. */
export class CountDown extends Watched {
  /** Seconds left; 0 while it does not run. */
  left = 0
  private ticking: ReturnType<typeof setInterval> | undefined

  /** @param moment in milliseconds since 1970; it may be moved @param over the moment has come */
  begin(moment: () => number, over = () => {}): void {
    this.stop()
    const tick = () => {
      this.left = Math.max(0, Math.round((moment() - now()) / 1000))
      if (this.left) return
      this.stop()
      over()
    }
    this.ticking = setInterval(tick, 1000)
    tick()
  }

  stop(): void {
    clearInterval(this.ticking)
    this.left = 0
  }
}
