/** The timer that programs read, in seconds. */
export class Clock {
  #start = performance.now()

  projectTimer(): number {
    return (performance.now() - this.#start) / 1000
  }

  resetProjectTimer(): void {
    this.#start = performance.now()
  }
}
