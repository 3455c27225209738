import { makeCanvas, pictureSize, type StillPicture } from './textures'

/** A neighbour that filtering gives less weight than this does not count. */
const leastWeight = 1 / 512

/** A skin's pixels for the processor: straight RGBA bytes, first row on top. */
export class Silhouette {
  width = 0
  height = 0
  data = new Uint8ClampedArray()
  #unread?: () => StillPicture

  /** The picture is asked for when it is first needed, and must not change until then. */
  setPicture(picture: () => StillPicture): void {
    this.#unread = picture
  }

  setPixels(data: Uint8ClampedArray, width: number, height: number): void {
    this.#unread = undefined
    this.data = data as Uint8ClampedArray<ArrayBuffer>
    this.width = width
    this.height = height
  }

  /** Replaces the pixels of an area that lies within the picture. */
  setPart(pixels: Uint8ClampedArray, left: number, top: number, width: number): void {
    for (let from = 0, row = top; from < pixels.length; from += 4 * width, row++)
      this.data.set(pixels.subarray(from, from + 4 * width), 4 * (row * this.width + left))
  }

  clear(): void {
    this.setPixels(new Uint8ClampedArray(), 0, 0)
  }

  /** Must have been called before any of the tests below. */
  read(): void {
    const picture = this.#unread?.()
    if (!picture) return
    const [width, height] = pictureSize(picture)
    let context = picture instanceof HTMLCanvasElement ? picture.getContext('2d') : null
    if (!context) {
      context = makeCanvas(width, height)[1]
      context.drawImage(picture, 0, 0)
    }
    this.setPixels(context.getImageData(0, 0, width, height).data, width, height)
  }

  /** Whether the texel at a texture point (from 0 to below 1) is opaque. */
  isOpaqueNearest(u: number, v: number): boolean {
    const { width } = this
    // Bit operations cut off the fraction, faster than anything else does.
    return this.data[((((v * this.height) | 0) * width + ((u * width) | 0)) << 2) + 3]! > 0
  }

  /** Whether any of the four texels that are filtered into a texture point is opaque. */
  isOpaqueLinear(u: number, v: number): boolean {
    const x = u * this.width - 0.5
    const y = v * this.height - 0.5
    const column = Math.floor(x + leastWeight)
    const row = Math.floor(y + leastWeight)
    const right = x - column > leastWeight
    const below = y - row > leastWeight
    return (
      this.#alphaAt(column, row) > 0 ||
      (right && this.#alphaAt(column + 1, row) > 0) ||
      (below && this.#alphaAt(column, row + 1) > 0) ||
      (right && below && this.#alphaAt(column + 1, row + 1) > 0)
    )
  }

  #alphaAt(column: number, row: number): number {
    const { width, height } = this
    if (column < 0) column = 0
    else if (column >= width) column = width - 1
    if (row < 0) row = 0
    else if (row >= height) row = height - 1
    return this.data[(row * width + column) * 4 + 3]!
  }

  /** The straight RGBA colour that shows at a texture point. */
  sample(u: number, v: number, nearest: boolean, color: Uint8ClampedArray): void {
    const { width, height, data } = this
    color.fill(0)
    if (!width || !height) return
    const x = nearest ? Math.floor(u * width) : u * width - 0.5
    const y = nearest ? Math.floor(v * height) : v * height - 0.5
    const column = Math.floor(x)
    const row = Math.floor(y)
    let red = 0
    let green = 0
    let blue = 0
    let alpha = 0
    for (let corner = 0; corner < 4; corner++) {
      const right = corner & 1
      const below = corner >> 1
      const weight = (right ? x - column : 1 - x + column) * (below ? y - row : 1 - y + row)
      if (weight <= 0) continue
      const texelColumn = Math.min(Math.max(column + right, 0), width - 1)
      const texelRow = Math.min(Math.max(row + below, 0), height - 1)
      const index = (texelRow * width + texelColumn) * 4
      const part = weight * data[index + 3]!
      red += part * data[index]!
      green += part * data[index + 1]!
      blue += part * data[index + 2]!
      alpha += part
    }
    if (alpha <= 0) return
    color[0] = red / alpha
    color[1] = green / alpha
    color[2] = blue / alpha
    color[3] = alpha
  }
}
