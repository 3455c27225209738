import type { Bounds } from '#ide/vm/stage-renderer'
import type { Size } from './pointer-geometry'

/** How far the frame's line lies outside of what it frames. */
const margin = 2

/** Where the frame of a sprite lies in the stage's box, in page pixels. */
export function targetFrame(
  { left, right, top, bottom }: Bounds,
  [stageWidth, stageHeight]: readonly [number, number],
  box: Size,
) {
  const across = (x: number) => (box.width / stageWidth) * x + box.width / 2
  const down = (y: number) => (-box.height / stageHeight) * y + box.height / 2
  return {
    left: across(left) - margin,
    top: down(top) - margin,
    width: across(right) - across(left),
    height: down(bottom) - down(top),
  }
}
