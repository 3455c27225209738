import { useVisit } from '../router/use-visit'
import { $msgBox } from './msg-box'

/** Asks whether to try a page's load once more. The question goes with the page, which a login that has ended closes. */
export function useRetryQuestion() {
  const signal = useVisit()

  return async (msg: string, again: () => void, refused = () => {}): Promise<void> => {
    if (signal.aborted) return
    const answer = await $msgBox.confirm({ title: '提示', msg, signal }).then(
      () => again,
      () => refused,
    )
    if (!signal.aborted) answer()
  }
}
