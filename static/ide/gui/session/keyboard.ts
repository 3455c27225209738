import type { VirtualMachine } from '#ide/vm/virtual-machine'

/**
 * Hands keys to the program. A key pressed in a text field is not meant for it, but every release is: the key may
 * have been pressed outside.
 */
export function listenToKeyboard(vm: VirtualMachine): () => void {
  const post = ({ keyCode, key }: KeyboardEvent, isDown: boolean) =>
    vm.postIOData('keyboard', { keyCode, key, isDown })
  const onPage = ({ target }: Event) => target === document || target === document.body
  const down = (event: KeyboardEvent) => {
    if (onPage(event)) post(event, true)
  }
  const up = (event: KeyboardEvent) => {
    post(event, false)
    if (!onPage(event)) event.preventDefault()
  }
  document.addEventListener('keydown', down)
  document.addEventListener('keyup', up)
  return () => {
    document.removeEventListener('keydown', down)
    document.removeEventListener('keyup', up)
  }
}
