import { reactive } from 'vue'

export const cover = reactive({ visible: false, text: '', isShared: false })

/** Covers the window while something must not be disturbed. One `hide` ends it, however often it was shown. */
export const $vloading = {
  /** @param isShared it comes by itself: who is typing into the chat goes on */
  show(text = '', isShared = false): void {
    Object.assign(cover, { visible: true, text, isShared })
  },
  hide(): void {
    cover.visible = false
  },
}
