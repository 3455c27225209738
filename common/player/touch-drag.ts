import { followPointer } from './follow-pointer'

export interface TouchDrag {
  direction: 'left' | 'right' | 'up' | 'down'
  /** Distances since the touch began. */
  x: number
  y: number
}

/** The second or the sound level that a drag has come to. */
export type Touched = { second: number; back: boolean } | { level: number }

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
      move({ direction: sideways ? (x < 0 ? 'left' : 'right') : y < 0 ? 'up' : 'down', x, y })
    },
    end() {
      if (sideways !== undefined) end()
    },
  })
}
