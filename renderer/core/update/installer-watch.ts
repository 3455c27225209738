/**
 * Waits for the system's installer. "none": it was not running at all. "finished": it has ended, or nobody can tell
 * whether it still runs.
 */
export function watchInstaller(
  isRunning: () => Promise<boolean>,
  onEnd: (outcome: 'none' | 'finished') => void,
): () => void {
  let timer: ReturnType<typeof setTimeout>
  let ended = false

  async function look(first: boolean) {
    const running = await isRunning().catch(() => undefined)
    if (ended) return
    if (running === undefined) timer = setTimeout(() => onEnd('finished'), 20_000)
    else if (running) timer = setTimeout(look, 5_000, false)
    else onEnd(first ? 'none' : 'finished')
  }
  look(true)

  return () => {
    ended = true
    clearTimeout(timer)
  }
}
