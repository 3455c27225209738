import { nextTick } from 'vue'
import { router } from '../router/router'

/** For work that must not hold up the first picture. It comes in a window that shows nothing too. */
export async function firstPageShown(): Promise<void> {
  await router.isReady()
  await nextTick()
  await new Promise<unknown>(done => {
    requestAnimationFrame(() => requestIdleCallback(done))
    setTimeout(done, 1000)
  })
}
