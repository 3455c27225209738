import type { ObjectDirective } from 'vue'

const before = new WeakMap<HTMLElement, Element | null>()

/** `v-takes-keys`: a dialog has the keyboard as long as it is there. Enter would else press again what has opened it. */
export const vTakesKeys: ObjectDirective<HTMLElement> = {
  beforeMount(box) {
    before.set(box, document.activeElement)
  },
  mounted(box) {
    // A text box in it may have them already.
    if (box.contains(document.activeElement)) return
    box.tabIndex = -1
    box.style.outline = 'none'
    box.focus({ preventScroll: true })
  },
  unmounted(box) {
    const { activeElement } = document
    // One that fades out is still there.
    if (activeElement !== document.body && !box.contains(activeElement)) return
    const focused = before.get(box) as HTMLElement | null | undefined
    focused?.focus({ preventScroll: true })
  },
}
