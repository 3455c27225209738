export type Point = [x: number, y: number]

export interface Size {
  width: number
  height: number
}

/** A press becomes a drag once the pointer has gone farther than this, in page pixels. */
const dragThreshold = 3

export function isDragged([fromX, fromY]: Point, [x, y]: Point): boolean {
  return Math.hypot(x - fromX, y - fromY) > dragThreshold
}

/** From page pixels in the stage's box, y downwards, to stage units from its middle, y upwards. */
export function toStagePoint([x, y]: Point, box: Size, stage: Size): Point {
  return [(stage.width / box.width) * (x - box.width / 2), (stage.height / box.height) * (box.height / 2 - y)]
}

export function isInside([x, y]: Point, { width, height }: Size): boolean {
  return x > 0 && x < width && y > 0 && y < height
}

/** The pointer's place as the bar under the stage shows it. */
export type Readout = readonly [x: number, y: number] | readonly ['-', '-']

const outside: Readout = ['-', '-']

/** Whole stage units; nothing on the very edge and beyond it. */
export function readoutOf(x: number, y: number, { width, height }: Size): Readout {
  const [column, row] = [Math.floor(x), Math.ceil(y)]
  if (Math.abs(column) >= width / 2 || Math.abs(row) >= height / 2) return outside
  // Negative zero would be shown with its sign.
  return [column || 0, row || 0]
}
