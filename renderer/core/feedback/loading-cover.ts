import { shallowReactive } from 'vue'

export const cover = shallowReactive({
  visible: false,
  text: '',
  /** Leads back out of the wait, where that is possible. */
  leave: undefined as (() => void) | undefined,
})

/** Covers the whole window while something important is under way. One `hide` ends it. */
export const $loading = {
  show(text = '', leave?: () => void): void {
    Object.assign(cover, { visible: true, text, leave })
  },
  hide(): void {
    cover.visible = false
  },
}

/** Covers the window while an answer is awaited. The student can go back before it comes; then it is undefined. */
export async function coverWhile<Value>(text: string, work: Promise<Value>): Promise<Value | undefined> {
  let leave = () => {}
  const left = new Promise<undefined>(done => (leave = () => done(undefined)))
  $loading.show(text, leave)
  try {
    return await Promise.race([work, left])
  } finally {
    // Somebody else may cover it by now.
    if (cover.leave === leave) $loading.hide()
  }
}
