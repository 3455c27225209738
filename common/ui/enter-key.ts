import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { dialogIsOpen } from './takes-keys'
import { composes } from './typing'

/**
 * Runs the page's main step when Enter is pressed anywhere in it. An Enter that chooses a Chinese word, or that presses
 * a button or a link, has done its work already. One in a dialog is for the dialog.
 */
export function useEnterKey(run: () => void): void {
  let armed = false
  const down = (event: KeyboardEvent) => {
    const target = event.target as Element
    // With nothing else in hand the keyboard is the open dialog's.
    const taken =
      target.closest('button, a, dialog, [role$=dialog]') || (target === document.body && dialogIsOpen())
    armed = event.key === 'Enter' && !composes(event) && !event.repeat && !taken
  }
  const up = async (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !armed) return
    armed = false
    // The box that was typed in hands over its text with this very key.
    await nextTick()
    run()
  }
  onMounted(() => {
    window.addEventListener('keydown', down)
    window.addEventListener('keyup', up)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('keydown', down)
    window.removeEventListener('keyup', up)
  })
}
