import { type Point, Skin } from './skin'
import {
  longestSide,
  makeCanvas,
  type Picture,
  pictureSize,
  type StillPicture,
  type Texture,
  uploadPicture,
} from './textures'

const isStill = (picture: Picture): picture is HTMLImageElement | ImageBitmap =>
  picture instanceof HTMLImageElement || picture instanceof ImageBitmap

/** A picture that stays as it is: the caller may go on painting on a canvas that it handed over. */
function keep(picture: Picture, scale: number): StillPicture {
  if (isStill(picture) && scale === 1) return picture
  const [width, height] = pictureSize(picture)
  const [canvas, context] = makeCanvas(Math.round(width * scale), Math.round(height * scale))
  if (!(picture instanceof ImageData)) context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  else if (scale === 1) context.putImageData(picture, 0, 0)
  else {
    const [whole, wholeContext] = makeCanvas(width, height)
    wholeContext.putImageData(picture, 0, 0)
    context.drawImage(whole, 0, 0, canvas.width, canvas.height)
  }
  return canvas
}

/** Most costumes of a work are never seen: those need not be made smaller. */
function keepLater(picture: StillPicture, scale: number): () => StillPicture {
  let kept = picture
  let isKept = scale === 1
  return () => {
    if (!isKept) kept = keep(kept, scale)
    isKept = true
    return kept
  }
}

export class BitmapSkin extends Skin {
  #texture?: Texture
  /** Uploaded when it is first drawn: most costumes of a work are not seen for long, and many never. */
  #waiting?: () => StillPicture
  #size: Point = [0, 0]

  get size(): Point {
    return [...this.#size]
  }

  /** `resolution` is the number of the picture's pixels in a stage unit. */
  setBitmap(picture: Picture, resolution = 1, rotationCenter?: Readonly<Point> | null): void {
    const [width, height] = pictureSize(picture)
    this.#size = [width / resolution, height / resolution]
    const scale = Math.min(1, Math.min(longestSide, this.host.largestTexture) / Math.max(width, height, 1))
    this.texelsPerUnit = resolution * scale
    const take = isStill(picture) ? keepLater(picture, scale) : keepLater(keep(picture, scale), 1)
    this.#waiting = width && height ? take : undefined
    this.setUniforms(undefined)
    if (width && height) this.silhouette.setPicture(take)
    else this.silhouette.clear()
    this.setRotationCenter(...(rotationCenter ?? this.computedRotationCenter()))
    this.altered()
  }

  override getTexture(): Texture | undefined {
    if (this.#waiting) {
      this.#texture = uploadPicture(this.host.gl, this.#waiting(), this.#texture)
      this.#waiting = undefined
      this.setUniforms(this.#texture)
    }
    return super.getTexture()
  }

  override dispose(): void {
    this.#waiting = undefined
    if (this.#texture) this.host.gl.deleteTexture(this.#texture.handle)
    super.dispose()
  }
}
