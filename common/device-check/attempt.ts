import { onBeforeUnmount } from 'vue'

/** One attempt of a step at a time: its signal ends with the next one, and with the step itself. */
export function useAttempts() {
  let current = new AbortController()
  const end = () => current.abort()
  let isOver = false
  onBeforeUnmount(() => {
    isOver = true
    end()
  })
  return {
    begin(): AbortSignal {
      end()
      current = new AbortController()
      // A step that was left while it still prepared itself opens nothing any more.
      if (isOver) end()
      return current.signal
    },
    end,
  }
}

/** Does something later, unless the attempt has ended by then. */
export function after(signal: AbortSignal, milliseconds: number, work: () => void): void {
  if (signal.aborted) return
  const timer = setTimeout(work, milliseconds)
  signal.addEventListener('abort', () => clearTimeout(timer))
}
