import { onScopeDispose } from 'vue'
import { $EventBus } from '../event-bus'
import { $msgBox } from './msg-box'

/** Asks whether to try a page's load once more. The question goes with the page, which a login that has ended closes. */
export function useRetryQuestion() {
  let asking = false
  let left = false
  const off = $EventBus.on('pageLeft', () => {
    left = true
    if (asking) $msgBox.cancel()
  })
  onScopeDispose(off)

  return async (msg: string, again: () => void, refused = () => {}): Promise<void> => {
    if (left) return
    asking = true
    const answer = await $msgBox.confirm({ title: '提示', msg }).then(
      () => again,
      () => refused,
    )
    asking = false
    if (!left) answer()
  }
}
