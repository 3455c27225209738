/*
 * Burns a floating raster into another one without soft edges. It goes over the target's pixels
 * and looks up the source pixel under each one's middle through the inverted matrix, so turning or
 * enlarging leaves no holes. A picture that shrinks both ways is first scaled down with smoothing.
 */
import paper from 'paper/dist/paper-core'
import { createCanvas } from '../board-layers'
import { forEachRow } from './transformed-rect'

/** A copy in another size. Where pixels were only left out, thin lines would break. */
export function scaleBitmap(canvas: HTMLCanvasElement, scaleX: number, scaleY: number): HTMLCanvasElement {
  // At least one pixel, since a canvas without width or height cannot be drawn or read.
  const width = Math.max(1, Math.round(canvas.width * scaleX))
  const height = Math.max(1, Math.round(canvas.height * scaleY))
  const copy = createCanvas(width, height)
  const context = copy.getContext('2d')!
  context.imageSmoothingEnabled = true
  context.imageSmoothingQuality = 'high'
  context.drawImage(canvas, 0, 0, width, height)
  context.imageSmoothingEnabled = false
  return copy
}

/** Draws a floating picture where it is shown, each pixel whole. */
export function commitSelectionToBitmap(selection: paper.Raster, target: paper.Raster): void {
  let { canvas, matrix } = selection
  if (!matrix.isInvertible()) return
  const { scaling } = matrix.decompose() as { scaling: paper.Point }
  const [scaleX, scaleY] = [Math.abs(scaling.x), Math.abs(scaling.y)]
  if (scaleX < 1 && scaleY < 1) {
    const { width, height } = canvas
    canvas = scaleBitmap(canvas, scaleX, scaleY)
    // Makes up for the smaller canvas: 101 pixels at 0.5 become 51, and the factor 101/51 keeps
    // the shown size exact despite the rounding.
    matrix = matrix.appended(new paper.Matrix().scale(width / canvas.width, height / canvas.height))
  }
  const { width, height } = canvas
  const source = canvas.getContext('2d')!.getImageData(0, 0, width, height)
  // One number for each pixel, so that its four channels are copied together.
  const pixels = new Uint32Array(source.data.buffer)
  const board = createCanvas(target.width, target.height)
  const context = board.getContext('2d')!
  const drawn = context.createImageData(board.width, board.height)
  const output = new Uint32Array(drawn.data.buffer)
  const { a, b, c, d, tx, ty } = matrix.inverted()
  forEachRow({ width, height, matrix }, (y, start, end) => {
    if (y < 0 || y >= board.height) return
    for (let x = Math.max(0, start); x < Math.min(end, board.width); x++) {
      // The matrix counts from the picture's middle, hence half the width is added. The tiny
      // addend keeps a rounding error just below a whole number from choosing the column before.
      const column = Math.floor(a * (x + 0.5) + c * (y + 0.5) + tx + width / 2 + 1e-6)
      const row = Math.floor(b * (x + 0.5) + d * (y + 0.5) + ty + height / 2 + 1e-6)
      if (column >= 0 && column < width && row >= 0 && row < height)
        output[y * board.width + x] = pixels[row * width + column]!
    }
  })
  context.putImageData(drawn, 0, 0)
  // Drawn over the target, so transparent pixels leave what was there.
  target.drawImage(board, [0, 0])
}
