import paper from 'paper/dist/paper-core'

/** The board in its own units: one of them is a unit of the stage, and a pixel of a bitmap. */
export let ART_BOARD_WIDTH = 960
export let ART_BOARD_HEIGHT = 720
/** The canvas on the screen, in pixels. */
export let CANVAS_WIDTH = 100
export let CANVAS_HEIGHT = 100
/** Board units to a pixel when the whole board is shown. */
export let CANVAS_RATIO = 1

/** Room in the canvas's box for the buttons below it, and for its border. */
const buttonRow = 80
const border = 5

/** Makes the board as large as the stage, and the canvas as large as the box around it allows. */
export function initView(width: number, height: number, boxWidth: number, boxHeight: number): void {
  const roomWidth = Math.max(1, boxWidth - border)
  const roomHeight = Math.max(1, boxHeight - buttonRow)
  ART_BOARD_WIDTH = width
  ART_BOARD_HEIGHT = height
  CANVAS_RATIO = Math.max(1, width / roomWidth, height / roomHeight)
  CANVAS_WIDTH = width / CANVAS_RATIO
  CANVAS_HEIGHT = height / CANVAS_RATIO
}

/** The box has another size: the view shows what it has shown, larger or smaller. */
export function followBox(boxWidth: number, boxHeight: number): void {
  const { view } = paper
  const { center } = view
  const enlarged = view.zoom * CANVAS_RATIO
  initView(ART_BOARD_WIDTH, ART_BOARD_HEIGHT, boxWidth, boxHeight)
  view.viewSize = new paper.Size(CANVAS_WIDTH, CANVAS_HEIGHT)
  view.zoom = enlarged / CANVAS_RATIO
  view.center = center
  clampViewBounds()
}

export const boardCenter = (): paper.Point => new paper.Point(ART_BOARD_WIDTH / 2, ART_BOARD_HEIGHT / 2)

/** Moves the view back over the board. */
export function clampViewBounds(): void {
  const { left, top, right, bottom } = paper.view.bounds
  paper.view.center = paper.view.center.add([
    left < 0 ? -left : Math.min(0, ART_BOARD_WIDTH - right),
    top < 0 ? -top : Math.min(0, ART_BOARD_HEIGHT - bottom),
  ])
}

/** The point stays under its pixel, unless the board ends there. */
export function zoomOnFixedPoint(deltaZoom: number, point: paper.Point): void {
  const { view } = paper
  const zoom = Math.max(1 / CANVAS_RATIO, view.zoom + deltaZoom)
  view.scale(zoom / view.zoom, point)
  clampViewBounds()
}

/** Shows the whole board. */
export function resetZoom(): void {
  paper.view.zoom = 1 / CANVAS_RATIO
  clampViewBounds()
}

export function pan(dx: number, dy: number): void {
  paper.view.center = paper.view.center.add([dx, dy])
  clampViewBounds()
}

/** The place and length of the bar that shows how much of the board is seen, in percent of its track. */
export function scrollbar(start: number, length: number, boardLength: number) {
  const lengthPercent = Math.min(100, (100 * length) / boardLength)
  const middle = (100 * (start + length / 2)) / boardLength
  return { lengthPercent, startPercent: Math.max(0, middle - lengthPercent / 2) }
}
