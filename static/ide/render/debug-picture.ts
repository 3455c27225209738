import type { Rectangle } from './rectangle'
import type { RenderWebGL } from './renderer'

/** Shows the stage with a box on the debug canvas, when there is one. */
export function showBounds(renderer: RenderWebGL, bounds: Rectangle): void {
  const { debugCanvas, canvas } = renderer
  const context = debugCanvas?.getContext('2d')
  if (!debugCanvas || !context) return
  debugCanvas.width = canvas.width
  debugCanvas.height = canvas.height
  context.drawImage(canvas, 0, 0)
  const ratio = window.devicePixelRatio || 1
  const [width, height] = renderer.getNativeSize()
  context.strokeStyle = '#FF0000'
  context.strokeRect(
    ratio * (bounds.left + width / 2),
    ratio * (height / 2 - bounds.top),
    ratio * bounds.width,
    ratio * bounds.height,
  )
}

/** Shows the pixels that a query read, with what `mark` draws over them. */
export function showPixels(
  { debugCanvas }: RenderWebGL,
  data: Uint8ClampedArray,
  width: number,
  height: number,
  mark?: (context: CanvasRenderingContext2D) => void,
): void {
  const context = debugCanvas?.getContext('2d')
  if (!debugCanvas || !context || !width || !height) return
  debugCanvas.width = width
  debugCanvas.height = height
  context.putImageData(new ImageData(data as Uint8ClampedArray<ArrayBuffer>, width, height), 0, 0)
  mark?.(context)
}
