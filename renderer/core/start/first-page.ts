import { nextTick } from 'vue'
import { router } from '../router/router'

/** Resolves when the page that the student has opened is drawn, only not painted yet. */
export const firstPageDrawn = (): Promise<void> => router.isReady().then(() => nextTick())

/** For work that must not hold up the first picture. It comes in a window that shows nothing too. */
export async function firstPageShown(): Promise<void> {
  await firstPageDrawn()
  await new Promise<unknown>(done => {
    requestAnimationFrame(() => requestIdleCallback(done))
    setTimeout(done, 1000)
  })
}
