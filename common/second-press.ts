/**
 * Children press twice what they mean to press once. The second press is taken away
 * - when the first one has opened or closed a dialog, from whatever lies there now;
 * - from a button with `data-toggles`, which would undo at once what it has done.
 */
export function guardSecondPress(): void {
  let pressed: Element | null = null
  const guard = (event: MouseEvent) => {
    const button = (event.target as Element).closest?.('button, a') ?? null
    if (event.detail < 2) pressed = button
    else if (button !== pressed || button?.hasAttribute('data-toggles')) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  // The press itself too: it would take the keyboard from what the first one has opened.
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, guard, true)
}
