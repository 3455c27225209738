import type { BoardEntry, BoardShapes, Point, ShapeMethod } from '#common/school/slide-board'

type Pen = CanvasRenderingContext2D

function drawLine(pen: Pen, curves: BoardShapes['drawLine']): void {
  for (const curve of curves) {
    const [begin, control, end] = Object.values(curve ?? {}) as (Point | undefined)[]
    if (!begin || !control || !end) continue
    pen.beginPath()
    pen.moveTo(begin.x, begin.y)
    pen.quadraticCurveTo(control.x, control.y, end.x, end.y)
    pen.stroke()
  }
}

const painters: { [Method in ShapeMethod]: (pen: Pen, params: BoardShapes[Method], size: number) => void } = {
  drawLine,
  mergeRound(pen, { left, top, h_radius, v_radius, sAngle, eAngle, angle }) {
    pen.beginPath()
    pen.ellipse(left, top, Math.abs(h_radius), Math.abs(v_radius), sAngle, eAngle, angle)
    pen.stroke()
  },
  mergeRect: (pen, { left, top, w, h }) => pen.strokeRect(left, top, w, h),
  mergeArrow(pen, { x, y, x1, y1, x2, y2, x3, y3 }) {
    pen.beginPath()
    pen.moveTo(x3, y3)
    pen.lineTo(x, y)
    pen.moveTo(x1, y1)
    pen.lineTo(x, y)
    pen.lineTo(x2, y2)
    pen.stroke()
  },
  fillText(pen, { val, x, y }, size) {
    pen.font = `${13 + size}px "微软雅黑", sans-serif`
    pen.fillText(val, x, y)
  },
}

/**
 * Adds one entry to the canvas. Kinds and shapes that are not known are passed over, and so is what cannot be drawn:
 * other children have sent it.
 */
export function paintEntry(pen: Pen, entry: BoardEntry): void {
  if (entry?.method === 'clear') clear(pen)
  else if (isShape(entry))
    try {
      pen.strokeStyle = pen.fillStyle = entry.color
      pen.lineWidth = Number(entry.size)
      painters[entry.method](pen, entry.params as never, Number(entry.size))
    } catch (failure) {
      console.warn('Not drawn:', failure)
    }
}

type Shape = Exclude<BoardEntry, { method: 'clear' }>

function isShape(entry: BoardEntry | null): entry is Shape {
  if (!entry?.params || !Object.hasOwn(painters, entry.method)) return false
  return Array.isArray(entry.params) === (entry.method === 'drawLine')
}

export function clear(pen: Pen): void {
  pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height)
}

/** Brings a canvas from one list to the next. What it only has more is painted on top. */
export function paintChange(pen: Pen, before: BoardEntry[], after: BoardEntry[]): void {
  const goesOn = before.every((entry, index) => entry === after[index])
  if (!goesOn) clear(pen)
  for (const entry of goesOn ? after.slice(before.length) : after) paintEntry(pen, entry)
}

/** The teacher's light on the slide. */
export function laser(pen: Pen, { x, y }: Point): void {
  const light = pen.createRadialGradient(x, y, 5, x, y, 20)
  light.addColorStop(0, '#fb3c3c')
  light.addColorStop(1, 'rgb(251 60 60 / 0%)')
  pen.fillStyle = light
  pen.beginPath()
  pen.arc(x, y, 20, 0, 2 * Math.PI)
  pen.fill()
}
