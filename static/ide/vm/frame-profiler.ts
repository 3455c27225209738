/** Milliseconds that the measured parts of a step took. */
export type FrameTimes = Record<string, number>

/** Measures where a step spends its time, and reports each step. */
export class FrameProfiler {
  #times: FrameTimes = {}

  constructor(readonly onFrame: (times: FrameTimes) => void) {}

  measure<Result>(name: string, work: () => Result): Result {
    const start = performance.now()
    try {
      return work()
    } finally {
      this.#times[name] = (this.#times[name] ?? 0) + performance.now() - start
    }
  }

  reportFrame(): void {
    const times = this.#times
    this.#times = {}
    this.onFrame(times)
  }
}
