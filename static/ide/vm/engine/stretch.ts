/** Milliseconds between two looks at the clock. */
const interval = 0.2
const turnsAtOnce = 32

/**
 * A stretch of time that scripts may use. Reading the clock takes longer than a short turn, so that it is read less
 * often while turns are short.
 */
export class Stretch {
  #turnsLeft = 0
  #turns = 1
  #lastLook = 0
  #end = 0

  /** @param mostTurns between two looks, as `isLeft` counts them */
  constructor(
    public length: number,
    readonly mostTurns: number,
  ) {}

  /** The stretch begins when somebody asks for it. */
  restart(): void {
    this.#turnsLeft = 0
    this.#end = 0
  }

  /** Somebody has asked after its end. */
  get isUsedUp(): boolean {
    return this.#end > 0 && this.#lastLook >= this.#end
  }

  /** Asked at each turn. */
  isLeft(): boolean {
    return --this.#turnsLeft > 0 || this.#look()
  }

  /** How many turns a loop may make until it asks again. Without warp, or time, it has to pause. */
  turns(warp: boolean): number {
    return warp && this.isLeft() ? turnsAtOnce : 0
  }

  #look(): boolean {
    const now = performance.now()
    this.#turns = now - this.#lastLook < interval ? Math.min(2 * this.#turns, this.mostTurns) : 1
    this.#lastLook = now
    this.#end ||= now + this.length
    const isLeft = now < this.#end
    this.#turnsLeft = isLeft ? this.#turns : 0
    return isLeft
  }
}
