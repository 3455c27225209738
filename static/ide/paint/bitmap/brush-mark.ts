import { createCanvas } from '../board-layers'

/**
 * A round tip without soft edges. Its canvas reaches as far as the tip's larger half to every side of the pixel that it
 * is stamped on, so that odd sizes stand in the middle, too.
 */
export function getBrushMark(size: number, color: string): HTMLCanvasElement {
  const half = Math.ceil(size / 2)
  const canvas = createCanvas(2 * half, 2 * half)
  const context = canvas.getContext('2d')!
  context.fillStyle = color
  const offset = half - Math.floor(size / 2)
  const radius = size / 2
  for (let row = 0; row < size; row++) {
    const width = Math.round(2 * Math.sqrt(radius ** 2 - (row + 0.5 - radius) ** 2))
    // Rows as long as the tip is odd or even keep it the same to both sides.
    const length = Math.max(size % 2 || 2, width - ((width + size) % 2))
    context.fillRect(offset + (size - length) / 2, offset + row, length, 1)
  }
  return canvas
}

/** What stamps a tip in the context's fill colour on a pixel. */
export function brushStamp(context: CanvasRenderingContext2D, size: number): (x: number, y: number) => void {
  const half = Math.ceil(size / 2)
  const mark = getBrushMark(size, context.fillStyle as string)
  return (x, y) => context.drawImage(mark, Math.trunc(x) - half, Math.trunc(y) - half)
}
