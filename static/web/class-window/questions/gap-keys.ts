import { onMounted, type ShallowRef } from 'vue'
import { composes, isTyping } from '#common/ui/typing'

/**
 * Whoever types fills the first gap, but for a line of the chat that is half typed. Enter leads to the next gap that is
 * empty, and answers when there is none; an Enter that ends a Chinese word does neither.
 */
export function useGapKeys(text: Readonly<ShallowRef<HTMLElement | null>>, answer: () => void) {
  const gaps = () => [...text.value!.querySelectorAll('input')]
  onMounted(() => isTyping() || gaps()[0]?.focus({ preventScroll: true }))
  return (event: KeyboardEvent) => {
    if (composes(event)) return
    event.preventDefault()
    const empty = gaps().find(({ value }) => !value.trim())
    if (empty) empty.focus()
    else answer()
  }
}
