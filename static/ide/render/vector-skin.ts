import { Silhouette } from './silhouette'
import { noneId, type Point, Skin } from './skin'
import { SvgPicture } from './svg-picture'
import { longestSide, type Texture, uploadPicture } from './textures'

/** Longest side in pixels that a finer raster may have. */
const longestRaster = 2048
/** A picture shown this much larger than its raster gets a finer one. */
const coarseness = 1.5
/** Questions see a picture this much finer than a unit of the stage, or they would miss thin lines. */
const askedFineness = 2

/** A picture as questions see it. */
interface Asked {
  silhouette: Silhouette
  /** The same for the graphics card. */
  texture?: Texture
}

/** The skin of every SVG picture: costumes, backdrops, bubbles and subtitles. */
export class VectorSkin extends Skin {
  #picture?: SvgPicture
  /** Counts the pictures; one that loads after a newer picture is dropped. */
  #load = 0
  #shownLoad = 0
  /** Drawn when it is first needed: most costumes of a work are not seen for long, and many never. */
  #loaded?: SvgPicture
  #texture?: Texture
  /** How much larger than the picture the texture is: 0 before it is drawn. */
  #textureScale = 0
  #maxScale = 1
  /** By that scale. A sprite's answers must not depend on how large it, or a clone, has been before. */
  readonly #asked = new Map<number, Asked>()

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
    this.#showLater(picture)
    this.altered()
    this.host.requestDraw()
  }

  #showLater(picture: SvgPicture): void {
    this.#textureScale = 0
    this.#maxScale = 1
    this.#forgetAsked()
    if (picture.isEmpty) {
      this.#loaded = undefined
      this.#deleteTexture()
      this.silhouette = new Silhouette()
      this.setUniforms(undefined)
      return
    }
    this.#loaded = picture
    const side = Math.max(...picture.rasterSize(1))
    while (side * this.#maxScale * 2 <= longestRaster) this.#maxScale *= 2
  }

  /** The scale of the raster for a picture that is shown at so many percent; at least the present one. */
  #finer([across, up]: Readonly<Point>, present = 1): number {
    const wanted = Math.min(Math.max(Math.abs(across), Math.abs(up)) / 100, this.#maxScale)
    let finer = present
    while (finer < this.#maxScale && wanted >= coarseness * finer) finer *= 2
    return finer
  }

  #draw(picture: SvgPicture, scale: number): HTMLCanvasElement {
    const longest = Math.min(longestSide, this.host.largestTexture)
    return picture.draw(Math.min(scale, longest / Math.max(...picture.size)))
  }

  override getTexture(scale: Readonly<Point> = [100, 100]): Texture | undefined {
    const finer = this.#finer(scale, this.#textureScale || 1)
    if (this.#loaded && finer !== this.#textureScale) {
      this.#textureScale = finer
      this.#texture = uploadPicture(this.host.gl, this.#draw(this.#loaded, finer), this.#texture)
      this.setUniforms(this.#texture)
    }
    return this.#texture
  }

  #ask([across, up]: Readonly<Point> = [100, 100]): Asked | undefined {
    const picture = this.#loaded
    if (!picture) return undefined
    const scale = this.#finer([askedFineness * across, askedFineness * up])
    let asked = this.#asked.get(scale)
    if (!asked) {
      asked = { silhouette: new Silhouette() }
      asked.silhouette.setPicture(() => this.#draw(picture, scale))
      asked.silhouette.read()
      this.#asked.set(scale, asked)
    }
    return asked
  }

  override updateSilhouette(scale?: Readonly<Point>): void {
    this.silhouette = this.#ask(scale)?.silhouette ?? this.silhouette
  }

  override getAskedTexture(scale?: Readonly<Point>): Texture | undefined {
    const asked = this.#ask(scale)
    if (!asked) return undefined
    const { data, width, height } = asked.silhouette
    asked.texture ??= uploadPicture(
      this.host.gl,
      new ImageData(data as Uint8ClampedArray<ArrayBuffer>, width, height),
    )
    return asked.texture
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

  #forgetAsked(): void {
    for (const { texture } of this.#asked.values()) if (texture) this.host.gl.deleteTexture(texture.handle)
    this.#asked.clear()
  }

  override dispose(): void {
    this.#picture?.forget()
    this.#loaded = undefined
    this.#deleteTexture()
    this.#forgetAsked()
    super.dispose()
  }
}
