import { $vloading } from './services/loading-cover'

/** @param waits the page certainly ends, and gives it a few seconds */
type Keep = (waits: boolean) => Promise<unknown>

const keepers = new Set<Keep>()

/** Runs whenever the page may end without a question; hands back what takes it off again. */
export function keepOnLeaving(keep: Keep): () => void {
  keepers.add(keep)
  return () => void keepers.delete(keep)
}

const keepAll = (waits = false) => Promise.allSettled([...keepers].map(keep => keep(waits)))

/** So long a new page waits for what the old one has to keep, in milliseconds. */
const keepLimit = 5000

/** Loads the page anew, with the open work as it is now. */
export async function loadAnew(): Promise<void> {
  // What is made from here on would be gone.
  $vloading.show('正在重新载入')
  await Promise.race([keepAll(true), new Promise(done => setTimeout(done, keepLimit))])
  location.reload()
  // A browser may ask, and the student stay.
  setTimeout($vloading.hide, 1000)
}

/** A tablet ends pages that nobody sees, and the desktop application ends with the computer. */
export function watchLeaving(): void {
  addEventListener('pagehide', () => void keepAll())
  document.addEventListener('visibilitychange', () => document.hidden && void keepAll())
  globalThis.tavomiDesktop?.on('keep_work', async () => {
    await keepAll(true)
    globalThis.tavomiDesktop?.send('work_kept')
  })
}
