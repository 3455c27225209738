/** A grey picture, row by row. */
export interface GreyPicture {
  width: number
  height: number
  pixels: Float32Array
}

/** Edges in pixels; right and bottom lie outside. */
export interface Region {
  left: number
  top: number
  right: number
  bottom: number
}

export function toGrey({ width, height, data }: Pick<ImageData, 'width' | 'height' | 'data'>): GreyPicture {
  const pixels = new Float32Array(width * height)
  for (let pixel = 0; pixel < pixels.length; pixel++) {
    const at = 4 * pixel
    pixels[pixel] = 0.3 * data[at]! + 0.59 * data[at + 1]! + 0.11 * data[at + 2]!
  }
  return { width, height, pixels }
}

/**
 * How far the region's content went from one picture to the next, in pixels to the right and downwards: the one way
 * that explains the change of all its pixels best, by least squares.
 */
export function movementIn(before: GreyPicture, after: GreyPicture, region: Region): [number, number] {
  const { width, height } = after
  const [left, right] = [Math.max(1, Math.floor(region.left)), Math.min(width - 1, Math.ceil(region.right))]
  const [top, bottom] = [Math.max(1, Math.floor(region.top)), Math.min(height - 1, Math.ceil(region.bottom))]
  let [xx, xy, yy, xt, yt] = [0, 0, 0, 0, 0]
  for (let y = top; y < bottom; y++) {
    for (let at = y * width + left; at < y * width + right; at++) {
      const across = slope(before, at, 1) + slope(after, at, 1)
      const down = slope(before, at, width) + slope(after, at, width)
      const change = after.pixels[at]! - before.pixels[at]!
      xx += across * across
      xy += across * down
      yy += down * down
      xt += across * change
      yt += down * change
    }
  }
  const determinant = xx * yy - xy * xy
  // Without edges in both directions nothing tells where it went.
  if (determinant < 1e-6 * (xx + yy) ** 2 || xx + yy === 0) return [0, 0]
  return [(xy * yt - yy * xt) / determinant, (xy * xt - xx * yt) / determinant]
}

/** A quarter of what lies between the neighbours, so that both pictures' slopes add up to their mean. */
const slope = ({ pixels }: GreyPicture, at: number, step: number) =>
  (pixels[at + step]! - pixels[at - step]!) / 4
