import { $vloading } from './services/loading-cover'

const keepers = new Set<() => Promise<unknown>>()

/** Runs whenever the page may end without a question; hands back what takes it off again. */
export function keepOnLeaving(keep: () => Promise<unknown>): () => void {
  keepers.add(keep)
  return () => void keepers.delete(keep)
}

const keepAll = () => Promise.allSettled([...keepers].map(keep => keep()))

/** So long a new page waits for what the old one has to keep, in milliseconds. */
const keepLimit = 5000

/** Loads the page anew, with the open work as it is now. */
export async function loadAnew(): Promise<void> {
  // What is made from here on would be gone.
  $vloading.show('正在重新载入')
  await Promise.race([keepAll(), new Promise(done => setTimeout(done, keepLimit))])
  location.reload()
  // A browser may ask, and the student stay.
  setTimeout($vloading.hide, 1000)
}

/** A tablet ends pages that nobody sees, and the desktop application ends with the computer. */
export function watchLeaving(): void {
  addEventListener('pagehide', keepAll)
  document.addEventListener('visibilitychange', () => document.hidden && void keepAll())
  globalThis.tavomiDesktop?.on('keep_work', async () => {
    await keepAll()
    globalThis.tavomiDesktop?.send('work_kept')
  })
}
