/** Whether a second press there is meant for a word or a field. */
function holdsText(place: HTMLElement): boolean {
  const isField = place.isContentEditable || place.matches('input, textarea, select')
  return isField || [...place.childNodes].some(node => node instanceof Text && node.data.trim())
}

/** The palette and the menus of the blocks area have no elements of their own for what is pressed. */
const buttons = 'button, a, [role=button], [role=menuitem], [role=option], [data-toggles]'

/** When and where on the screen. */
interface Place {
  time: number
  x: number
  y: number
}

interface FirstPress {
  /** The button of the last press that the browser has counted as a first one. */
  pressed: Element | null
  last?: Place & { button: Element | null }
}

declare global {
  interface Window {
    firstPress?: FirstPress
  }
}

/** A page and the editor in its frame are one to a child: what is pressed in one may open or close what lies there. */
function sharedPress(): FirstPress {
  const page = window.frameElement ? window.parent : window
  page.firstPress ??= { pressed: null }
  return page.firstPress
}

/**
 * Children press twice what they mean to press once. The second press is taken away
 * - when the first one has opened or closed a dialog, from whatever lies there now;
 * - from whatever has `data-toggles`, which would undo at once what it has done.
 *
 * Beside all texts it marks none: a browser would take the nearest one.
 */
export function guardSecondPress(): void {
  const buttonOf = ({ target }: Event) => (target as Element).closest?.(buttons) ?? null
  const first = sharedPress()
  const guard = (event: MouseEvent) => {
    const button = buttonOf(event)
    if (event.detail < 2) first.pressed = button
    else if (button !== first.pressed || button?.hasAttribute('data-toggles')) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (event.type === 'mousedown' && !button && !holdsText(event.target as HTMLElement))
      event.preventDefault()
  }
  // The press itself too: it would take the keyboard from what the first one has opened.
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, guard, true)

  // What is dragged, such as a block, hears of a press before it has a number.
  const guardPointer = (event: PointerEvent) => {
    const { last } = first
    // Each frame counts time and place from its own beginning.
    const time = performance.timeOrigin + event.timeStamp
    const press = { time, x: event.screenX, y: event.screenY, button: buttonOf(event) }
    if (last?.button && last.button !== press.button && isSecond(last, press))
      event.stopImmediatePropagation()
    else first.last = press
  }
  addEventListener('pointerdown', guardPointer, true)
}

/** As a browser counts presses. */
const isSecond = (first: Place, { time, x, y }: Place) =>
  time - first.time < 500 && Math.hypot(x - first.x, y - first.y) < 5
