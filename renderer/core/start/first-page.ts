import { nextTick } from 'vue'
import { whenIdle } from '#common/when-idle'
import { router } from '../router/router'

/** For work that must not hold up the first picture. It comes in a window that shows nothing too. */
export async function firstPageShown(): Promise<void> {
  await router.isReady()
  await nextTick()
  await new Promise<void>(done => {
    requestAnimationFrame(() => whenIdle(done, 1000))
    setTimeout(done, 1000)
  })
}
