/*
 * Drives a `DialogQueue` on fake timers and checks which box is on display and how each promise
 * ended. Each test gets a new queue that writes its drawings to `view`, which `shown` reads.
 * `outcome` watches a promise without awaiting it, since some are meant to stay open.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DialogQueue, type DialogRequest, type DialogView } from './dialog-queue'

interface Request extends DialogRequest {
  msg: string
}

let view: DialogView<Request>
let queue: DialogQueue<Request>
const shown = () => (view.visible ? view.request?.msg : undefined)

beforeEach(() => {
  vi.useFakeTimers()
  queue = new DialogQueue({ pause: 800, draw: next => (view = next), refusal: how => how })
})
afterEach(() => vi.useRealTimers())

/** How the promise ended, or undefined while it is open. */
function outcome(promise: Promise<void>): () => string | undefined {
  let ended: string | undefined
  promise.then(
    () => (ended = 'confirmed'),
    reason => (ended = String(reason)),
  )
  return () => ended
}

test('boxes come one after the other with a pause between, and each promise gets its own answer', async () => {
  const alert = outcome(queue.ask({ msg: 'alert', type: 'alert' }))
  const second = outcome(queue.ask({ msg: 'second', type: 'confirm' }))
  expect(shown()).toBe('alert')
  queue.close()
  // No box is visible by now, so this call answers nothing and `second` stays in the queue.
  queue.close()
  const third = outcome(queue.ask({ msg: 'third' }))
  await vi.advanceTimersByTimeAsync(799)
  expect(shown()).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1)
  expect(shown()).toBe('second')
  queue.cancel()
  await vi.advanceTimersByTimeAsync(800)
  expect(shown()).toBe('third')
  queue.confirm()
  await vi.advanceTimersByTimeAsync(800)
  // The closed alert stays undefined: its promise is never rejected.
  expect([alert(), second(), third(), shown()]).toEqual([undefined, 'cancel', 'confirmed', undefined])
})

test('a countdown confirms the box on display, and starts afresh when the box comes back', async () => {
  const patient = outcome(queue.ask({ msg: 'patient', autoClose: 3 }))
  await vi.advanceTimersByTimeAsync(2000)
  expect(view.countdown).toBe(1)
  queue.ask({ msg: 'urgent', isUnshift: true })
  expect([shown(), view.countdown]).toEqual(['urgent', 0])
  // Longer than the one second `patient` had left: had its interval gone on, it would have
  // confirmed the urgent box.
  await vi.advanceTimersByTimeAsync(5000)
  queue.confirm()
  await vi.advanceTimersByTimeAsync(800)
  // The full 3 seconds again, not the 1 that was left.
  expect([shown(), view.countdown, patient()]).toEqual(['patient', 3, undefined])
  await vi.advanceTimersByTimeAsync(3000)
  expect([shown(), patient()]).toEqual([undefined, 'confirmed'])
})
