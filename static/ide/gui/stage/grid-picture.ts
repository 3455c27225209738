import type { GridType } from '../store/stage-grid'

/** In stage units. Every fifth line is a strong one and has its number. */
const step = 20
const stepsToStrong = 5

export interface GridLine {
  /** In pixels of the picture. */
  at: number
  /** In stage units from the middle, in the direction of the pixels. */
  units: number
  isStrong: boolean
}

/** The lines that cross a side of the picture, without the axis in its middle. */
export function gridLines(pixels: number, ratio: number): GridLine[] {
  const count = Math.ceil(pixels / 2 / ratio / step) - 1
  return [-1, 1].flatMap(side =>
    Array.from({ length: count }, (_, index) => {
      const units = side * (index + 1) * step
      return { at: pixels / 2 + units * ratio, units, isStrong: (index + 1) % stepsToStrong === 0 }
    }),
  )
}

const colors = { dark: '0, 0, 0', light: '255, 255, 255' }

/** Axes, lines and numbers for a stage of this size, with `ratio` pixels for each unit. */
export function drawGridPicture(
  type: Exclude<GridType, 0>,
  [stageWidth, stageHeight]: readonly [number, number],
  ratio: number,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = stageWidth * ratio
  canvas.height = stageHeight * ratio
  const { width, height } = canvas
  const context = canvas.getContext('2d')!
  const [own, contrast] = type === 2 ? [colors.dark, colors.light] : [colors.light, colors.dark]

  const rule = (columns: number[], rows: number[], lineWidth: number, color: string, shadow?: string) => {
    context.lineWidth = lineWidth
    context.strokeStyle = color
    context.shadowColor = shadow ?? 'transparent'
    context.shadowOffsetX = 1
    context.shadowOffsetY = 1
    context.beginPath()
    for (const x of columns) {
      context.moveTo(x, 0)
      context.lineTo(x, height)
    }
    for (const y of rows) {
      context.moveTo(0, y)
      context.lineTo(width, y)
    }
    context.stroke()
  }

  const [across, down] = [gridLines(width, ratio), gridLines(height, ratio)]
  const weak = (lines: GridLine[]) => lines.filter(line => !line.isStrong).map(({ at }) => at + 0.5)
  const strong = (lines: GridLine[]) => lines.filter(line => line.isStrong)
  const places = (lines: GridLine[]) => lines.map(({ at }) => at)
  const [middleX, middleY] = [width / 2, height / 2]
  rule([middleX + 0.5], [middleY + 0.5], 3, `rgba(${own}, 0.8)`)
  rule(weak(across), weak(down), 1, `rgba(${own}, 0.3)`, `rgba(${own}, 0.3)`)
  rule(places(strong(across)), places(strong(down)), 2, `rgba(${own}, 0.5)`, `rgba(${contrast}, 0.5)`)

  context.shadowColor = 'transparent'
  context.fillStyle = `rgba(${own}, 0.5)`
  context.font = `${24 * ratio}px Helvetica`
  context.textAlign = 'right'
  context.textBaseline = 'hanging'
  const write = (value: number, x: number, y: number) => context.fillText(`${value}`, x - 4, y + 4)
  write(0, middleX, middleY)
  for (const { at, units } of strong(across)) write(units, at, middleY)
  for (const { at, units } of strong(down)) write(-units, middleX, at)
  return canvas
}
