/** Follows a pressed pointer over the whole window until it is released. Hands back what ends that early. */
export function followPointer(
  pressed: PointerEvent,
  { move, end }: { move(event: PointerEvent): void; end?(event: PointerEvent): void },
): () => void {
  const moves = (event: PointerEvent) => {
    if (event.pointerId !== pressed.pointerId) return
    // The release went elsewhere, such as to a dialog of the system.
    if (event.buttons === 0) ends(event)
    else move(event)
  }
  const ends = (event: PointerEvent) => {
    if (event.pointerId !== pressed.pointerId) return
    stop()
    end?.(event)
  }
  function stop() {
    window.removeEventListener('pointermove', moves)
    for (const name of ['pointerup', 'pointercancel'] as const) window.removeEventListener(name, ends)
  }
  // Over a frame the window would hear neither moves nor the release.
  const pressedElement = pressed.target as Element | null
  pressedElement?.setPointerCapture?.(pressed.pointerId)
  window.addEventListener('pointermove', moves)
  for (const name of ['pointerup', 'pointercancel'] as const) window.addEventListener(name, ends)
  return stop
}
