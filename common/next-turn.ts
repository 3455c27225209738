import type { Router } from 'vue-router'

/** Lets the page do what is due. In a window that nobody sees, a timer would take a second or more. */
export function nextTurn(): Promise<void> {
  const { port1, port2 } = new MessageChannel()
  return new Promise(done => {
    port1.onmessage = () => {
      port1.close()
      done()
    }
    port2.postMessage(null)
  })
}

let urgent: Promise<void> | undefined

/** A turn before the next frame, for what everybody waits for. It is one for all who ask meanwhile, in their order. */
export function urgentTurn(): Promise<void> {
  // Tablets have no scheduler.
  const turn = () => globalThis.scheduler?.postTask(() => {}, { priority: 'user-blocking' }) ?? nextTurn()
  urgent ??= turn().then(() => {
    urgent = undefined
  })
  return urgent
}

/** The first screen comes in a turn of its own: the page would stand still for it and all around it together. */
export function showFirstScreenApart(router: Router): void {
  const end = router.beforeResolve(() => {
    end()
    return urgentTurn()
  })
}
