/*
 * Plays both answers of the tablet app through a `start` that calls back before it returns; the
 * stop hangs on the promise's `finally`, so it follows either outcome.
 */
import { expect, test, vi } from 'vitest'
import { type TabletSpeech, tabletRecogniser } from './tablet-recogniser'

test.for<[string, TabletSpeech['start'], string | undefined]>([
  ['a result', onResult => onResult('你好'), '你好'],
  ['a failure', (_, onError) => onError(), undefined],
])('the tablet app’s recogniser is told to stop after %s of its own', async ([, start, heard]) => {
  const stop = vi.fn()
  expect(
    await tabletRecogniser({ start, stop })
      .listen()
      .catch(() => undefined),
  ).toBe(heard)
  expect(stop).toHaveBeenCalledOnce()
})
