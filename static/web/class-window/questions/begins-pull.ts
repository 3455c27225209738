/**
 * Two presses draw a line between two pictures, and so does a pull from one to the other.
 * @returns whether this press may begin one
 */
export function beginsPull({ button, target, pointerId }: PointerEvent): boolean {
  // The picture would else hear of a finger's release, wherever that is.
  ;(target as Element).releasePointerCapture(pointerId)
  return button === 0
}
