import { Emitter } from '#common/emitter'
import type { Hull } from './hull'
import type { Uniforms } from './programs'
import type { Rectangle } from './rectangle'
import { alphaKind } from './shaders'
import { Silhouette } from './silhouette'
import type { Texture } from './textures'

/** The id of nothing: no drawable, no skin. */
export const noneId = -1

export type Point = [x: number, y: number]

/** Answers are those of a canvas with a pixel for each stage unit: a program must not run otherwise on another screen. */
export const stageScale: Readonly<Point> = [1, 1]

/** What skins ask of the renderer that owns them. */
export interface SkinHost {
  readonly gl: WebGLRenderingContext
  readonly largestTexture: number
  /** Asks for a frame soon: a picture became ready on its own time. */
  requestDraw(): void
}

/** A picture that drawables show. `WasAltered` tells them that its size, centre or outline changed. */
export abstract class Skin extends Emitter<{ WasAltered: [] }> {
  /** The pixels for point tests, as `updateSilhouette` last found them. */
  silhouette = new Silhouette()
  /** Shared by all drawables whose effects leave the picture's outline alone; none when it is stale. */
  hull?: Hull
  /** Set for pictures that are made of pixels. */
  texelsPerUnit?: number
  #rotationCenter: Point = [0, 0]
  readonly #uniforms: Record<string, number | Float32Array | Texture | undefined> = {
    u_skinSize: new Float32Array(2),
    u_alphaKind: alphaKind.premultiplied,
  }

  constructor(
    public id: number,
    protected readonly host: SkinHost,
  ) {
    super()
  }

  /** Width and height in stage units. */
  abstract get size(): Point

  get uniforms(): Uniforms {
    return this.#uniforms
  }

  protected setUniforms(texture: Texture | undefined, kind = alphaKind.premultiplied): void {
    this.#uniforms.u_skin = texture
    this.#uniforms.u_alphaKind = kind
    this.#uniforms.u_skinSize = new Float32Array(this.size)
  }

  /** The texture for an on-screen scale in percent, or none while there is nothing to show. */
  getTexture(_scale?: Readonly<Point>): Texture | undefined {
    return this.#uniforms.u_skin as Texture | undefined
  }

  /** The same for an answer, by the drawable's own scale. */
  getAskedTexture(_scale?: Readonly<Point>): Texture | undefined {
    return this.getTexture()
  }

  /** In stage units from the top-left corner, y downwards. */
  get rotationCenter(): Readonly<Point> {
    return this.#rotationCenter
  }

  setRotationCenter(x: number, y: number): void {
    if (x === this.#rotationCenter[0] && y === this.#rotationCenter[1]) return
    this.#rotationCenter = [x, y]
    this.emit('WasAltered')
  }

  /** The centre for a picture that came without one. */
  computedRotationCenter(): Point {
    return [this.size[0] / 2, this.size[1] / 2]
  }

  /** Brings the pixels for point tests up to date, for a drawable of this scale in percent. */
  updateSilhouette(_scale?: Readonly<Point>): void {
    this.silhouette.read()
  }

  /** What `getFencedPositionOfDrawable` keeps on the stage. */
  getFenceBounds(drawable: { getFastBounds(): Rectangle }): Rectangle {
    return drawable.getFastBounds()
  }

  protected altered(): void {
    this.hull = undefined
    this.emit('WasAltered')
  }

  dispose(): void {
    this.id = noneId
    this.setUniforms(undefined)
    this.silhouette.clear()
    this.hull = undefined
    this.removeAllListeners()
  }
}
