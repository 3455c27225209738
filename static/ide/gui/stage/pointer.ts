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

/** What decides over drags, as it is at the moment. */
export interface Situation {
  /** The stage is part of the editor, and no script runs. */
  isEditing: boolean
  /** The run button is on. */
  isToggleOn: boolean
  /** Scripts run, other than those that fetch the values of monitors. */
  areScriptsRunning: boolean
}

/** In the editor every sprite can be moved while the program rests; otherwise only those that the program lets go. */
export function mayDrag(target: { isLock: boolean; draggable: boolean }, situation: Situation): boolean {
  if (target.isLock) return false
  const { isEditing, isToggleOn, areScriptsRunning } = situation
  return target.draggable || (isEditing && !isToggleOn && !areScriptsRunning)
}
