import { type Point, Skin } from './skin'
import {
  makeCanvas,
  type Picture,
  pictureSize,
  type StillPicture,
  type Texture,
  uploadPicture,
} from './textures'

/** A picture that stays as it is: the caller may go on painting on a canvas that it handed over. */
function keep(picture: Picture, largest: number): StillPicture {
  const [width, height] = pictureSize(picture)
  const scale = Math.min(1, largest / Math.max(width, height, 1))
  const stays = picture instanceof HTMLImageElement || picture instanceof ImageBitmap
  if (stays && scale === 1) return picture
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

export class BitmapSkin extends Skin {
  #texture?: Texture
  /** Uploaded when it is first drawn: most costumes of a work are not seen for long, and many never. */
  #waiting?: StillPicture
  #size: Point = [0, 0]

  get size(): Point {
    return [...this.#size]
  }

  /** `resolution` is the number of the picture's pixels in a stage unit. */
  setBitmap(picture: Picture, resolution = 1, rotationCenter?: Readonly<Point> | null): void {
    const [width, height] = pictureSize(picture)
    this.#size = [width / resolution, height / resolution]
    const kept = keep(picture, this.host.largestTexture)
    this.texelsPerUnit = resolution * (pictureSize(kept)[0] / width)
    this.#waiting = width && height ? kept : undefined
    this.setUniforms(undefined)
    if (width && height) this.silhouette.setPicture(kept)
    else this.silhouette.clear()
    this.setRotationCenter(...(rotationCenter ?? this.computedRotationCenter()))
    this.altered()
  }

  override getTexture(): Texture | undefined {
    if (this.#waiting) {
      this.#texture = uploadPicture(this.host.gl, this.#waiting, this.#texture)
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
