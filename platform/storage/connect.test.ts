/*
 * Runs uploads on fake time against a worker that takes messages and never answers, to see it
 * given up and replaced.
 */
import { expect, test, vi } from 'vitest'
import { connect, type StorageCredentials } from './connect'

test('an upload whose worker never begins fails, and the next one has a worker of its own', async () => {
  vi.useFakeTimers()
  const workers: string[] = []
  class SleepingWorker extends EventTarget {
    readonly #index = workers.push('sleeps') - 1
    postMessage() {}
    terminate() {
      workers[this.#index] = 'ended'
    }
  }
  vi.stubGlobal('Worker', SleepingWorker)
  const save = () => connect({} as StorageCredentials).put('cover.png', new Blob(['…']))
  // The rejection has its handler before the clock moves, or it would count as unhandled. The 20
  // seconds then exceed the 15 of `patience`.
  const first = expect(save()).rejects.toThrow('could not be started')
  await vi.advanceTimersByTimeAsync(20_000)
  await first
  const second = expect(save()).rejects.toThrow()
  expect(workers).toEqual(['ended', 'sleeps'])
  await vi.advanceTimersByTimeAsync(20_000)
  await second
  vi.useRealTimers()
})
