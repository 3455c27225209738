import { reactive } from 'vue'

export const cover = reactive({ visible: false, text: '' })

/** Covers the whole window while something important is under way. One `hide` ends it. */
export const $loading = {
  show(text = ''): void {
    Object.assign(cover, { visible: true, text })
  },
  hide(): void {
    cover.visible = false
  },
}
