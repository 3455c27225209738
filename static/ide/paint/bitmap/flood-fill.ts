/** How far two colours may lie apart in each channel to be the same. Pictures have soft rims around their shapes. */
const tolerance = 16

type Pixels = Uint8ClampedArray

interface Filling {
  source: ImageData
  /** What the colour is given in; the source itself when it is the target. */
  destination: ImageData
  /** Whether the pixel at this index has the pressed colour. */
  matches(index: number): boolean
  paint(index: number): void
}

function channelsOf(color: string): Pixels {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!
  context.fillStyle = color
  context.fillRect(0, 0, 1, 1)
  return context.getImageData(0, 0, 1, 1).data
}

/** Runs a filling; false, and nothing is changed, when the pressed pixel has the colour already. */
function fill(
  x: number,
  y: number,
  color: string,
  from: CanvasRenderingContext2D,
  to: CanvasRenderingContext2D,
  run: (filling: Filling) => void,
): boolean {
  const { width, height } = from.canvas
  const source = from.getImageData(0, 0, width, height)
  const { data } = source
  const destination = from === to ? source : new ImageData(width, height)
  const [red, green, blue, alpha] = channelsOf(color) as unknown as [number, number, number, number]
  const pressed = 4 * (Math.trunc(y) * width + Math.trunc(x))
  const [r, g, b, a] = data.subarray(pressed, pressed + 4) as unknown as [number, number, number, number]
  if (r === red && g === green && b === blue && a === alpha) return false
  const output = destination.data
  run({
    source,
    destination,
    matches(index) {
      const at = 4 * index
      return (
        Math.abs(data[at + 3]! - a) <= tolerance &&
        Math.abs(data[at]! - r) <= tolerance &&
        Math.abs(data[at + 1]! - g) <= tolerance &&
        Math.abs(data[at + 2]! - b) <= tolerance
      )
    },
    paint(index) {
      const at = 4 * index
      output[at] = red
      output[at + 1] = green
      output[at + 2] = blue
      output[at + 3] = alpha
    },
  })
  to.putImageData(destination, 0, 0)
  return true
}

/** Fills the area around a point that has its colour. Another target is replaced as a whole. */
export function floodFill(
  x: number,
  y: number,
  color: string,
  source: CanvasRenderingContext2D,
  target: CanvasRenderingContext2D,
): boolean {
  return fill(x, y, color, source, target, ({ source: { width, height }, matches, paint }) => {
    /** A pixel that has been filled may match again: the new colour can be close to the old one. */
    const taken = new Uint8Array(width * height)
    const isFree = (index: number) => !taken[index] && matches(index)
    const seeds = [Math.trunc(y) * width + Math.trunc(x)]
    while (seeds.length) {
      const seed = seeds.pop()!
      if (!isFree(seed)) continue
      const rowStart = seed - (seed % width)
      const rowEnd = rowStart + width
      let start = seed
      while (start > rowStart && isFree(start - 1)) start--
      // One seed for each stretch above and below.
      let [above, below] = [false, false]
      for (let index = start; index < rowEnd && isFree(index); index++) {
        taken[index] = 1
        paint(index)
        const isAbove = index >= width && isFree(index - width)
        if (isAbove && !above) seeds.push(index - width)
        above = isAbove
        const isBelow = index < width * (height - 1) && isFree(index + width)
        if (isBelow && !below) seeds.push(index + width)
        below = isBelow
      }
    }
  })
}

/** Fills every pixel that has the colour of the point. */
export function floodFillAll(
  x: number,
  y: number,
  color: string,
  source: CanvasRenderingContext2D,
  target: CanvasRenderingContext2D,
): boolean {
  return fill(x, y, color, source, target, ({ source: { width, height }, matches, paint }) => {
    for (let index = 0; index < width * height; index++) if (matches(index)) paint(index)
  })
}
