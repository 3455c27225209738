/** An upright box in stage units, y upwards. */
export class Rectangle {
  constructor(
    readonly left: number,
    readonly right: number,
    readonly bottom: number,
    readonly top: number,
  ) {}

  get width(): number {
    return this.right - this.left
  }

  get height(): number {
    return this.top - this.bottom
  }

  get isEmpty(): boolean {
    return !(this.right > this.left && this.top > this.bottom)
  }

  /** True when the two share more than an edge. */
  intersects(other: Rectangle): boolean {
    return (
      this.left < other.right && other.left < this.right && this.bottom < other.top && other.bottom < this.top
    )
  }

  /** What the two share; empty, with edges that may have changed sides, when that is nothing. */
  intersection(other: Rectangle): Rectangle {
    return new Rectangle(
      Math.max(this.left, other.left),
      Math.min(this.right, other.right),
      Math.max(this.bottom, other.bottom),
      Math.min(this.top, other.top),
    )
  }

  union(other: Rectangle): Rectangle {
    return new Rectangle(
      Math.min(this.left, other.left),
      Math.max(this.right, other.right),
      Math.min(this.bottom, other.bottom),
      Math.max(this.top, other.top),
    )
  }

  /** Grown to whole units. A turn's rounding error alone adds none. */
  snapOutwards(): Rectangle {
    const error = 1e-6
    return new Rectangle(
      Math.floor(this.left + error),
      Math.ceil(this.right - error),
      Math.floor(this.bottom + error),
      Math.ceil(this.top - error),
    )
  }
}
