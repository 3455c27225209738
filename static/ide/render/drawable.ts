import { changeColor, type EffectName, Effects, effectNames, moved, movePoint, pointEffects } from './effects'
import { type Hull, hullOf } from './hull'
import { type Matrix, setAffine } from './matrix'
import type { Uniforms } from './programs'
import { Rectangle } from './rectangle'
import { Silhouette } from './silhouette'
import type { Point, Skin } from './skin'

/** What can be changed about a drawable; absent keys stay as they are. */
export interface DrawableProperties extends Partial<Record<EffectName, number>> {
  skinId?: number
  /** Of the skin, in stage units from its top-left corner. */
  rotationCenter?: Readonly<Point>
  position?: Readonly<Point>
  /** Degrees, counter-clockwise. */
  direction?: number
  /** Percent across and up; a negative one mirrors. */
  scale?: Readonly<Point>
  visible?: boolean
  /** The skin's size has changed: place it anew. */
  dirty?: boolean
  draggable?: boolean
  costumeResolution?: number
}

/** How high a piece of the hull, from the top, a bubble is placed at. */
const headHeight = 8
/** A point on a picture's edge must not fall out of it by a rounding error. */
const edgeError = 1e-7

const noPixels = new Silhouette()

/** A thing placed on the stage: one skin with a place, effects and visibility. */
export class Drawable {
  visible = true
  position: Readonly<Point> = [0, 0]
  direction = 0
  scale: Readonly<Point> = [100, 100]
  /** Show and test single texels instead of filtering; `update` decides. */
  nearest = false
  readonly effects = new Effects()
  #skin?: Skin
  /** The skin's pixels for this drawable's size. */
  #silhouette = noPixels
  #letGo?: () => void
  #ownHull?: Hull
  #stale = true
  #width = 0
  #height = 0
  readonly #matrix: Matrix = new Float32Array(9)
  readonly #uniforms: Record<string, number | Matrix> = { u_modelMatrix: this.#matrix }
  // From a stage point to a texture point.
  #ux = 0
  #uy = 0
  #u = 0
  #vx = 0
  #vy = 0
  #v = 0
  // From a skin point to a stage point.
  #xx = 0
  #xy = 0
  #x = 0
  #yx = 0
  #yy = 0
  #y = 0

  constructor(
    readonly id: number,
    readonly group: string,
  ) {}

  get skin(): Skin | undefined {
    return this.#skin
  }

  set skin(skin: Skin | undefined) {
    if (skin === this.#skin) return
    this.#letGo?.()
    this.#skin = skin
    this.#silhouette = noPixels
    this.#letGo = skin?.on('WasAltered', () => this.#skinAltered())
    this.#skinAltered()
  }

  #skinAltered(): void {
    this.#ownHull = undefined
    this.#stale = true
  }

  updateProperties(properties: DrawableProperties): void {
    const { position, direction, scale, visible, dirty } = properties
    if (position) this.position = [position[0], position[1]]
    if (direction !== undefined) this.direction = direction
    if (scale) this.scale = [scale[0], scale[1]]
    if (position || direction !== undefined || scale || dirty) this.#stale = true
    if (visible !== undefined) this.visible = visible
    for (const name of effectNames) {
      const value = properties[name]
      if (value === undefined) continue
      const changed = this.effects.set(name, value)
      if (changed) this.#uniforms[`u_${name}`] = this.effects.amount[name]
      if (changed & pointEffects) this.#ownHull = undefined
    }
  }

  get uniforms(): Uniforms {
    return this.#uniforms
  }

  /** Brings the transforms up to date; the scale is that of the canvas, in its pixels per stage unit. */
  update(canvasScale: Readonly<Point>): void {
    if (this.#stale) this.#place()
    const texels = this.#skin?.texelsPerUnit
    this.nearest =
      texels !== undefined &&
      this.direction % 90 === 0 &&
      !this.effects.movesPoints &&
      Math.abs(this.scale[0]) * canvasScale[0] === 100 * texels &&
      Math.abs(this.scale[1]) * canvasScale[1] === 100 * texels
  }

  /** Brings the pixels for the questions below up to date. */
  updateSilhouette(): void {
    if (!this.#skin) return
    this.#skin.updateSilhouette(this.scale)
    this.#silhouette = this.#skin.silhouette
  }

  #place(): void {
    this.#stale = false
    const [width, height] = this.#skin?.size ?? [0, 0]
    this.#width = width
    this.#height = height
    const [centerX, centerY] = this.#skin?.rotationCenter ?? [0, 0]
    const angle = (this.direction * Math.PI) / 180
    const cosine = Math.cos(angle)
    const sine = Math.sin(angle)
    const across = this.scale[0] / 100
    const up = this.scale[1] / 100
    const [x, y] = this.position
    this.#xx = cosine * across
    this.#xy = sine * up
    this.#x = x - this.#xx * centerX - this.#xy * centerY
    this.#yx = sine * across
    this.#yy = -cosine * up
    this.#y = y - this.#yx * centerX - this.#yy * centerY
    // The quad's texture coordinates are turned by half a turn.
    setAffine(
      this.#matrix,
      -this.#xx * width,
      -this.#yx * width,
      this.#xy * height,
      this.#yy * height,
      this.#x + (this.#xx * width + this.#xy * height) / 2,
      this.#y + (this.#yx * width + this.#yy * height) / 2,
    )
    this.#ux = cosine / across / width
    this.#uy = sine / across / width
    this.#u = centerX / width - this.#ux * x - this.#uy * y + edgeError
    this.#vx = sine / up / height
    this.#vy = -cosine / up / height
    this.#v = centerY / height - this.#vx * x - this.#vy * y + edgeError
  }

  /** Whether the drawable covers a stage point, however transparent the ghost effect makes it. */
  isOpaqueAt(x: number, y: number): boolean {
    let u = this.#ux * x + this.#uy * y + this.#u
    let v = this.#vx * x + this.#vy * y + this.#v
    // Without a size the numbers are none, and every comparison fails.
    if (!(u >= 0 && u < 1 && v >= 0 && v < 1)) return false
    if (this.nearest) return this.#silhouette.isOpaqueNearest(u, v)
    if (this.effects.movesPoints) {
      movePoint(this.effects, this.#width, this.#height, u, v)
      u = moved.u
      v = moved.v
    }
    return this.#silhouette.isOpaqueLinear(u, v)
  }

  /** The straight RGBA colour that the drawable shows at a stage point, effects included. */
  sampleColor(x: number, y: number, color: Uint8ClampedArray): void {
    const u = this.#ux * x + this.#uy * y + this.#u
    const v = this.#vx * x + this.#vy * y + this.#v
    if (!(u >= 0 && u < 1 && v >= 0 && v < 1)) {
      color.fill(0)
      return
    }
    movePoint(this.effects, this.#width, this.#height, u, v)
    this.#silhouette.sample(moved.u, moved.v, this.nearest, color)
    changeColor(this.effects, color)
  }

  get #hull(): Hull | undefined {
    return this.effects.movesPoints ? this.#ownHull : this.#skin?.hull
  }

  /** Finds the hull when it is stale. A hidden drawable needs none. */
  updateHull(): void {
    this.updateSilhouette()
    const skin = this.#skin
    const silhouette = this.#silhouette
    if (!skin || !silhouette.width || !this.visible || this.#hull) return
    const [width, height] = skin.size
    const { movesPoints } = this.effects
    // An enlarged picture has many pixels in a unit, and filtering sees two each way. What an effect moves is found anew
    // in each step, which has no time for all of them.
    const looks = movesPoints ? 1 : Math.max(1, Math.round(silhouette.width / width / 2))
    const hull = hullOf(width, height, (column, row) => {
      for (let look = 0; look < looks * looks; look++) {
        const u = Math.min((column + ((look % looks) + 0.5) / looks) / width, 1)
        const v = Math.min((row + (Math.floor(look / looks) + 0.5) / looks) / height, 1)
        movePoint(this.effects, width, height, u, v)
        if (silhouette.isOpaqueLinear(moved.u, moved.v)) return true
      }
      return false
    })
    if (movesPoints) this.#ownHull = hull
    else skin.hull = hull
  }

  /** Corners of the hull, or of the picture while there is no hull, on the stage: x, y, x, y … */
  #outline(): number[] {
    if (this.#stale) this.#place()
    const width = this.#width
    const height = this.#height
    const hull = this.#hull?.length ? this.#hull : [0, 0, width, 0, width, height, 0, height]
    const outline: number[] = []
    for (let index = 0; index < hull.length; index += 2) {
      const column = hull[index]!
      const row = hull[index + 1]!
      outline.push(this.#x + this.#xx * column + this.#xy * row, this.#y + this.#yx * column + this.#yy * row)
    }
    return outline
  }

  /** The upright box around the hull as last found, or else around the picture. */
  getFastBounds(): Rectangle {
    return boxAround(this.#outline())
  }

  /** The box of the hull's topmost piece: a bubble stands at the head. */
  getBoundsForBubble(): Rectangle {
    const outline = this.#outline()
    const { top, bottom } = boxAround(outline)
    const lowest = Math.max(bottom, top - headHeight)
    const piece: number[] = []
    for (let index = 0; index < outline.length; index += 2) {
      const x = outline[index]!
      const y = outline[index + 1]!
      const nextX = outline[(index + 2) % outline.length]!
      const nextY = outline[(index + 3) % outline.length]!
      if (y >= lowest) piece.push(x, y)
      if (y < lowest !== nextY < lowest) piece.push(x + ((lowest - y) / (nextY - y)) * (nextX - x), lowest)
    }
    return boxAround(piece)
  }

  dispose(): void {
    this.skin = undefined
  }
}

function boxAround(points: readonly number[]): Rectangle {
  let left = Number.POSITIVE_INFINITY
  let right = Number.NEGATIVE_INFINITY
  let bottom = Number.POSITIVE_INFINITY
  let top = Number.NEGATIVE_INFINITY
  for (let index = 0; index < points.length; index += 2) {
    const x = points[index]!
    const y = points[index + 1]!
    if (x < left) left = x
    if (x > right) right = x
    if (y < bottom) bottom = y
    if (y > top) top = y
  }
  return new Rectangle(left, right, bottom, top)
}
