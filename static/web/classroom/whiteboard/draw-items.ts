/*
 * Paints a drawing board's figures on a canvas context. `drawItem` sets colour and line width,
 * then picks the painter by the item's type. Pen lines go through `drawPen`, which can also be
 * called alone to add the newest piece of a growing line.
 */
import { type DrawnItem, type Figure, OperationEnum, type Point } from '#common/school/drawing-board'

type Draw = (context: CanvasRenderingContext2D, figure: Figure, size: number) => void

const arrowHead = 20
const middle = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Draws a line smoothly from its point number `from` on. Its first three points only give the direction. */
export function drawPen(context: CanvasRenderingContext2D, line: readonly Point[], from = 0): void {
  context.beginPath()
  // Each piece runs from one midpoint to the next, so pieces drawn by separate calls join. Three
  // points or fewer draw nothing.
  for (let index = Math.max(3, from); index < line.length; index++) {
    const [before, control, point] = line.slice(index - 2) as [Point, Point, Point]
    const start = index === 3 ? line[0]! : middle(before, control)
    const end = middle(control, point)
    context.moveTo(start.x, start.y)
    context.quadraticCurveTo(control.x, control.y, end.x, end.y)
  }
  context.stroke()
}

export const textHeight = (size: number): number => size + 18
export const textFont = '黑体'

const draw: Record<string, Draw> = {
  [OperationEnum.PEN]: (context, { linePath = [] }) => drawPen(context, linePath),
  [OperationEnum.RECT]: (context, { x, y, w, h }) => context.strokeRect(x, y, w, h),
  [OperationEnum.CIRCLE](context, { x, y, w, h }) {
    const longer = Math.max(Math.abs(w), Math.abs(h))
    context.beginPath()
    // The centre is divided by this scale so that it lands on the box's middle: with w 40 and h
    // 20, y is halved here and doubled below.
    context.scale(w / longer, h / longer)
    context.arc(((x + w / 2) * longer) / w, ((y + h / 2) * longer) / h, longer, 0, 2 * Math.PI)
    context.stroke()
  },
  [OperationEnum.ARROW](context, { ox, oy, x, y }) {
    // Points from the tip back to the start; the two strokes of the head leave the tip 45 degrees
    // to either side of it.
    const back = Math.atan2(oy - y, ox - x)
    context.beginPath()
    context.moveTo(ox, oy)
    context.lineTo(x, y)
    for (const angle of [back + Math.PI / 4, back - Math.PI / 4]) {
      context.moveTo(x, y)
      context.lineTo(x + arrowHead * Math.cos(angle), y + arrowHead * Math.sin(angle))
    }
    context.stroke()
  },
  [OperationEnum.TEXT](context, { x, y, text = '' }, size) {
    const height = textHeight(size)
    context.font = `normal normal 400 ${height}px ${textFont}`
    // Commas break lines too, and are not drawn. Size 16 gives height 34, with baselines at y + 6,
    // y + 40 and so on.
    for (const [index, line] of text.split(/\r?\n|,/).entries())
      context.fillText(line, x + 8, y - 6 + index * height + (size * 3) / 4)
  },
}

/** Draws one item; what the canvas doesn't know stays away, and so does what cannot be drawn: others have sent it. */
export function drawItem(context: CanvasRenderingContext2D, item: DrawnItem): void {
  // Paired with the restore after the catch, so a circle's scale never reaches the next item, even
  // after a failure.
  context.save()
  try {
    context.strokeStyle = item.color
    context.fillStyle = item.color
    context.lineWidth = item.size
    draw[item.type]?.(context, item as unknown as Figure, item.size)
  } catch (failure) {
    console.warn('Not drawn:', failure)
  }
  context.restore()
}
