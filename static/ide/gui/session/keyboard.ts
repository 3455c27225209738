import type { VirtualMachine } from '#ide/vm/virtual-machine'

/**
 * Hands keys to the program. A key pressed in a text field or another control is not meant for it, but every release
 * is: the key may have been pressed outside.
 */
export function listenToKeyboard(vm: VirtualMachine): () => void {
  const held = new Map<number, KeyboardEvent>()
  const post = ({ keyCode, key }: KeyboardEvent, isDown: boolean) =>
    vm.postIOData('keyboard', { keyCode, key, isDown })
  // A block that was clicked has the focus, and does nothing with the keys that programs use.
  const onPage = ({ target }: Event) =>
    target === document || target === document.body || target instanceof SVGElement
  const down = (event: KeyboardEvent) => {
    if (!onPage(event)) return
    // A key that repeats is another one once Shift has gone up or down.
    const before = held.get(event.keyCode)
    if (before && before.key !== event.key) post(before, false)
    held.set(event.keyCode, event)
    post(event, true)
  }
  const up = (event: KeyboardEvent) => {
    // "!" is "1" by then if Shift went up first.
    post(held.get(event.keyCode) ?? event, false)
    held.delete(event.keyCode)
    // While Cmd is held a Mac tells no release.
    if (event.key === 'Meta') letGo()
  }
  /** Nobody tells their releases any more: another window hears them from now on. */
  const letGo = () => {
    for (const event of held.values()) post(event, false)
    held.clear()
  }
  /** A clicked button would keep the keys to itself: "run" most of all. Clicks made by a key have no detail. */
  const releaseFocus = ({ target, detail }: MouseEvent) => {
    const button = (target as Element).closest('button')
    if (detail > 0 && !button?.closest('[role=dialog]')) button?.blur()
  }
  document.addEventListener('keydown', down)
  document.addEventListener('keyup', up)
  window.addEventListener('blur', letGo)
  // Before the button acts: a dialog gives the focus back to where it was.
  document.addEventListener('click', releaseFocus, true)
  return () => {
    document.removeEventListener('keydown', down)
    document.removeEventListener('keyup', up)
    window.removeEventListener('blur', letGo)
    document.removeEventListener('click', releaseFocus, true)
  }
}
