import { nextTick, onBeforeUnmount, onMounted } from 'vue'

/**
 * Runs the page's main step when Enter is pressed anywhere in it. An Enter that chooses a Chinese word, or that presses
 * a button or a link, has done its work already.
 */
export function useEnterKey(run: () => void): void {
  let armed = false
  const down = (event: KeyboardEvent) => {
    const taken = event.target instanceof Element && event.target.closest('button, a, dialog')
    armed = event.key === 'Enter' && !event.isComposing && !event.repeat && !taken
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
