/** Whether a second press there is meant for a word or a field. */
function holdsText(place: HTMLElement): boolean {
  const isField = place.isContentEditable || place.matches('input, textarea, select')
  return isField || [...place.childNodes].some(node => node instanceof Text && node.data.trim())
}

/** The palette and the menus of the blocks area have no elements of their own for what is pressed. */
const buttons = 'button, a, [role=button], [role=menuitem], [role=option], [data-toggles]'

/**
 * Children press twice what they mean to press once. The second press is taken away
 * - when the first one has opened or closed a dialog, from whatever lies there now;
 * - from whatever has `data-toggles`, which would undo at once what it has done.
 *
 * Beside all texts it marks none: a browser would take the nearest one.
 */
export function guardSecondPress(): void {
  const buttonOf = ({ target }: Event) => (target as Element).closest?.(buttons) ?? null
  let pressed: Element | null = null
  const guard = (event: MouseEvent) => {
    const button = buttonOf(event)
    if (event.detail < 2) pressed = button
    else if (button !== pressed || button?.hasAttribute('data-toggles')) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (event.type === 'mousedown' && !button && !holdsText(event.target as HTMLElement))
      event.preventDefault()
  }
  // The press itself too: it would take the keyboard from what the first one has opened.
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, guard, true)

  // What is dragged, such as a block, hears of a press before it has a number.
  let last: { event: PointerEvent; button: Element | null } | undefined
  const guardPointer = (event: PointerEvent) => {
    const button = buttonOf(event)
    if (last?.button && last.button !== button && isSecond(last.event, event))
      event.stopImmediatePropagation()
    else last = { event, button }
  }
  addEventListener('pointerdown', guardPointer, true)
}

/** As a browser counts presses. */
const isSecond = (first: PointerEvent, { timeStamp, clientX, clientY }: PointerEvent) =>
  timeStamp - first.timeStamp < 500 && Math.hypot(clientX - first.clientX, clientY - first.clientY) < 5
