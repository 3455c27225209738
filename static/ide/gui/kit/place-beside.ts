export type Side = 'top' | 'right' | 'bottom' | 'left'

interface Size {
  width: number
  height: number
}

const gap = 8

/** Upper left corner for a box beside its anchor: on the wished side, the other one if that has no room, in the window. */
export function placeBeside(
  anchor: DOMRect,
  box: Size,
  side: Side,
  page: Size,
): { left: number; top: number } {
  const { width, height } = box
  const middle = {
    // A point has the box at its lower right, as menus open.
    left: anchor.width ? anchor.left + (anchor.width - width) / 2 : anchor.left,
    top: anchor.top + (anchor.height - height) / 2,
  }
  const above = anchor.top - gap - height
  const below = anchor.bottom + gap
  const before = anchor.left - gap - width
  const behind = anchor.right + gap
  const places = {
    top: { ...middle, top: above < 0 ? below : above },
    bottom: { ...middle, top: below + height > page.height ? above : below },
    left: { ...middle, left: before < 0 ? behind : before },
    right: { ...middle, left: behind + width > page.width ? before : behind },
  }
  const { left, top } = places[side]
  return {
    left: Math.max(0, Math.min(left, page.width - width)),
    top: Math.max(0, Math.min(top, page.height - height)),
  }
}

/** Moves a box that stands fixed in the window beside its anchor. */
export function standBeside(box: HTMLElement, anchor: Element, side: Side): void {
  const size = { width: box.offsetWidth, height: box.offsetHeight }
  const page = { width: innerWidth, height: innerHeight }
  const { left, top } = placeBeside(anchor.getBoundingClientRect(), size, side, page)
  box.style.left = `${left}px`
  box.style.top = `${top}px`
}
