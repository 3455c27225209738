/** The timer that programs read, in seconds. */
export class Clock {
  #start = performance.now()

  /** To the millisecond: programs show it. */
  projectTimer(): number {
    return Math.round(performance.now() - this.#start) / 1000
  }

  resetProjectTimer(): void {
    this.#start = performance.now()
  }
}
