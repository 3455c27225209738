import { noneId, type Point, Skin } from './skin'
import { SvgPicture } from './svg'
import { type Texture, uploadPicture } from './textures'

/** Longest side in pixels that a finer raster may have. */
const longestRaster = 2048
/** A picture shown this much larger than its raster gets a finer one. */
const coarseness = 1.5

/** The skin of every SVG picture: costumes, backdrops, bubbles and subtitles. */
export class VectorSkin extends Skin {
  #picture?: SvgPicture
  /** Counts the pictures; a raster that comes after that of a newer picture is dropped. */
  #load = 0
  #shownLoad = 0
  #texture?: Texture
  #textureScale = 1
  #maxTextureScale = 1

  get size(): Point {
    return this.#picture ? [...this.#picture.size] : [0, 0]
  }

  /** Size and centre count from now on; the picture shows when its raster is done. */
  setSVG(text: string, rotationCenter?: Readonly<Point> | null): Promise<void> {
    const load = ++this.#load
    const picture = new SvgPicture(text)
    this.#picture = picture
    this.setUniforms(this.#texture)
    this.setRotationCenter(...(rotationCenter ?? this.computedRotationCenter()))
    this.altered()
    const widest = Math.max(...picture.size)
    const fitting = widest > this.host.largestTexture ? longestRaster / widest : 1
    return this.#draw(picture, fitting, raster => {
      if (load < this.#shownLoad) return
      this.#shownLoad = load
      this.#textureScale = 1
      this.#maxTextureScale = 1
      const side = raster ? Math.max(raster.width, raster.height) : longestRaster
      while (side * this.#maxTextureScale * 2 <= longestRaster) this.#maxTextureScale *= 2
      this.#show(raster)
      this.altered()
    })
  }

  /** Calls back with the raster, or with none for an empty picture, unless the skin is gone by then. */
  #draw(picture: SvgPicture, scale: number, done: (raster?: HTMLCanvasElement) => void): Promise<void> {
    return picture.draw(scale).then(
      raster => {
        if (this.id === noneId) return
        done(raster)
        this.host.requestDraw()
      },
      (error: unknown) => console.warn('A picture cannot be drawn', error),
    )
  }

  #show(raster: HTMLCanvasElement | undefined): void {
    if (raster) {
      this.#texture = uploadPicture(this.host.gl, raster, this.#texture)
      this.silhouette.setPicture(() => raster)
    } else {
      this.#deleteTexture()
      this.silhouette.clear()
    }
    this.setUniforms(this.#texture)
  }

  override getTexture(scale?: Readonly<Point>): Texture | undefined {
    // While a newer picture is on its way there is nothing to refine.
    if (this.#texture && this.#shownLoad === this.#load) this.#refine(scale)
    return this.#texture
  }

  #refine(scale: Readonly<Point> = [100, 100]): void {
    const wanted = Math.min(Math.max(Math.abs(scale[0]), Math.abs(scale[1])) / 100, this.#maxTextureScale)
    let finer = this.#textureScale
    while (finer < this.#maxTextureScale && wanted >= coarseness * finer) finer *= 2
    if (finer === this.#textureScale) return
    this.#textureScale = finer
    const load = this.#load
    this.#draw(this.#picture!, finer, raster => {
      if (load === this.#shownLoad && finer === this.#textureScale) this.#show(raster)
    })
  }

  /** Takes a point in the picture's own coordinates. */
  override setRotationCenter(x: number, y: number): void {
    const [left, top] = this.#picture?.viewOffset ?? [0, 0]
    super.setRotationCenter(x - left, y - top)
  }

  override computedRotationCenter(): Point {
    const [x, y] = super.computedRotationCenter()
    const [left, top] = this.#picture?.viewOffset ?? [0, 0]
    return [x + left, y + top]
  }

  #deleteTexture(): void {
    if (this.#texture) this.host.gl.deleteTexture(this.#texture.handle)
    this.#texture = undefined
  }

  override dispose(): void {
    this.#deleteTexture()
    super.dispose()
  }
}
