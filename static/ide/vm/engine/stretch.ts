/** Milliseconds between two looks at the clock. */
const interval = 0.2

/** A stretch of time that scripts may use. Reading the clock takes longer than a short turn, so that it is read less often then. */
export class Stretch {
  #turnsLeft = 0
  #turns = 1
  #lastLook = 0
  #end = 0

  /** The stretch begins at the next look. */
  restart(): void {
    this.#turnsLeft = 0
    this.#end = 0
  }

  /** @param mostTurns between two looks */
  constructor(
    public length: number,
    readonly mostTurns: number,
  ) {}

  /** Asked at each turn. */
  isLeft(): boolean {
    return --this.#turnsLeft > 0 || this.#look()
  }

  #look(): boolean {
    const now = performance.now()
    this.#turns = now - this.#lastLook < interval ? Math.min(2 * this.#turns, this.mostTurns) : 1
    this.#turnsLeft = this.#turns
    this.#lastLook = now
    this.#end ||= now + this.length
    return now < this.#end
  }
}
