import { noneId, type Point, Skin } from './skin'
import { SvgPicture } from './svg-picture'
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
  /** Drawn and uploaded when it is first needed: most costumes of a work are not seen for long, and many never. */
  #waiting?: () => HTMLCanvasElement
  #textureScale = 1
  #maxTextureScale = 1

  get size(): Point {
    return this.#picture ? [...this.#picture.size] : [0, 0]
  }

  /** Size and centre count from now on; the picture shows when it has loaded. */
  async setSVG(text: string, rotationCenter?: Readonly<Point> | null): Promise<void> {
    const load = ++this.#load
    const picture = new SvgPicture(text)
    this.#picture = picture
    this.setUniforms(this.#texture)
    this.setRotationCenter(...(rotationCenter ?? this.computedRotationCenter()))
    this.altered()
    try {
      await picture.load()
    } catch (error) {
      console.warn('A picture cannot be drawn', error)
      return
    }
    if (this.id === noneId || load < this.#shownLoad) return
    this.#shownLoad = load
    this.#textureScale = 1
    this.#maxTextureScale = 1
    this.#showLater(picture)
    this.altered()
    this.host.requestDraw()
  }

  #showLater(picture: SvgPicture): void {
    if (picture.isEmpty) {
      this.#deleteTexture()
      this.#waiting = undefined
      this.silhouette.clear()
      this.setUniforms(undefined)
      return
    }
    const widest = Math.max(...picture.size)
    const fitting = widest > this.host.largestTexture ? longestRaster / widest : 1
    const side = Math.max(...picture.rasterSize(fitting))
    while (side * this.#maxTextureScale * 2 <= longestRaster) this.#maxTextureScale *= 2
    let drawn: HTMLCanvasElement | undefined
    this.#show(() => {
      drawn ??= picture.draw(fitting)
      return drawn
    })
  }

  #show(raster: () => HTMLCanvasElement): void {
    this.#waiting = raster
    this.silhouette.setPicture(raster)
  }

  override getTexture(scale?: Readonly<Point>): Texture | undefined {
    if (this.#waiting) {
      this.#texture = uploadPicture(this.host.gl, this.#waiting(), this.#texture)
      this.#waiting = undefined
      this.setUniforms(this.#texture)
    }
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
    // The next one may come in this moment, and is not there to be drawn yet.
    const picture = this.#picture!
    // Not within the question that is being answered: its parts must see the same pixels.
    queueMicrotask(() => {
      if (this.id === noneId || load !== this.#shownLoad || finer !== this.#textureScale) return
      const raster = picture.draw(finer)
      this.#show(() => raster)
      this.host.requestDraw()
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
    this.#picture?.forget()
    this.#waiting = undefined
    this.#deleteTexture()
    super.dispose()
  }
}
