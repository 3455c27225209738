import { followPointer } from './follow-pointer'

export interface TouchDrag {
  /** Else up or down. */
  sideways: boolean
  /** Distances since the touch began. */
  x: number
  y: number
}

/** Way that a finger has to go before it counts as a drag. */
const threshold = 10

/**
 * Tells the drags of a finger that has just come down; a mouse drags nothing. Once a drag goes sideways it stays so. The
 * element needs `touch-action: none`, or the browser takes the drag for itself.
 */
export function followTouch(
  pressed: PointerEvent,
  { move, end }: { move(drag: TouchDrag): void; end(): void },
): void {
  if (pressed.pointerType === 'mouse') return
  let sideways: boolean | undefined
  followPointer(pressed, {
    move({ clientX, clientY }) {
      const x = clientX - pressed.clientX
      const y = clientY - pressed.clientY
      if (sideways === undefined && Math.hypot(x, y) < threshold) return
      sideways ??= Math.abs(x) > Math.abs(y)
      move({ sideways, x, y })
    },
    end() {
      if (sideways !== undefined) end()
    },
  })
}
