/*
 * Turns the way of the pointer into stamps on the bitmap. A press reads the look and makes the
 * stamp, each move paints from the last point to the new one, and the release paints the rest and
 * reports a single edit.
 */
import { brushStamp } from '../bitmap/brush-mark'
import { forEachLinePoint } from '../bitmap/line-points'
import { getRaster, paintOn } from '../board-layers'
import type { BoardPointer, PaintTool, Studio } from '../studio'

interface Look {
  color: string | null
  size: number
  /** How the tip and what is painted already come together. */
  operation: GlobalCompositeOperation
}

/** A tool that stamps a round tip at every pixel of its way. */
export function stampTool(studio: Studio, look: () => Look): PaintTool {
  // Set only between a press and its release. A press without a colour leaves it unset, so moves
  // and the release do nothing.
  let last: BoardPointer['point'] | undefined
  let stamp: (x: number, y: number) => void
  let operation: GlobalCompositeOperation

  const follow = ({ point }: BoardPointer) => {
    if (!last) return
    const board = paintOn(getRaster())
    board.globalCompositeOperation = operation
    forEachLinePoint(last, point, stamp)
    // Set back after each piece, so that an eraser's operation does not stay on the context.
    board.globalCompositeOperation = 'source-over'
    last = point
  }
  return {
    cursor: 'crosshair',
    drawsFreely: true,
    down(pointer) {
      const { color, size, ...rest } = look()
      if (!color) return
      const board = paintOn(getRaster())
      board.fillStyle = color
      stamp = brushStamp(board, size)
      operation = rest.operation
      last = pointer.point
      follow(pointer)
    },
    drag: follow,
    up(pointer) {
      if (!last) return
      follow(pointer)
      last = undefined
      studio.onUpdateImage()
    },
  }
}
