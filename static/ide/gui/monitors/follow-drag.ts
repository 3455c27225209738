/** Less than this is a click. In page pixels. */
const threshold = 2

/**
 * Follows a press for as long as it moves. What lies under the pointer hears no click afterwards, unless the pointer
 * has not moved.
 */
export function followDrag(
  press: PointerEvent,
  element: HTMLElement,
  onMove: (across: number, down: number) => void,
  onEnd: () => void,
): void {
  let moves = false
  const listening = new AbortController()
  const move = ({ clientX, clientY, buttons }: PointerEvent) => {
    // The browser keeps the release to itself when the press was on a scroll bar.
    if (buttons === 0) return end()
    const [across, down] = [clientX - press.clientX, clientY - press.clientY]
    if (!moves && Math.hypot(across, down) <= threshold) return
    if (!moves) element.setPointerCapture(press.pointerId)
    moves = true
    onMove(across, down)
  }
  const end = () => {
    listening.abort()
    if (moves) onEnd()
  }
  const own = (listener: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === press.pointerId) listener(event)
  }
  const { signal } = listening
  addEventListener('pointermove', own(move), { signal })
  addEventListener('pointerup', own(end), { signal })
  addEventListener('pointercancel', own(end), { signal })
}
