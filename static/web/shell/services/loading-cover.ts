import { reactive } from 'vue'

export const cover = reactive({ visible: false, text: '' })

/** Covers the window while something must not be disturbed. One `hide` ends it, however often it was shown. */
export const $vloading = {
  show(text = ''): void {
    Object.assign(cover, { visible: true, text })
  },
  hide(): void {
    cover.visible = false
  },
}
