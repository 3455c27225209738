const keepers = new Set<() => Promise<unknown>>()

/** Runs whenever the page may end without a question; hands back what takes it off again. */
export function keepOnLeaving(keep: () => Promise<unknown>): () => void {
  keepers.add(keep)
  return () => void keepers.delete(keep)
}

const keepAll = () => Promise.allSettled([...keepers].map(keep => keep()))

/** A tablet ends pages that nobody sees, and the desktop application ends with the computer. */
export function watchLeaving(): void {
  addEventListener('pagehide', keepAll)
  document.addEventListener('visibilitychange', () => document.hidden && void keepAll())
  globalThis.tavomiDesktop?.on('keep_work', async () => {
    await keepAll()
    globalThis.tavomiDesktop?.send('work_kept')
  })
}
