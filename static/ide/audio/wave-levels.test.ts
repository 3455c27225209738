/*
 * Checks how a recording is cut, where its handles are put and how levels are computed, on arrays
 * small enough to count by hand.
 */
import { expect, test } from 'vitest'
import { computeChunkedRMS, heardPart, trimmed } from './wave-levels'

// Each sample is its own index, so the first and last one kept show the cut. Both ends round down
// and the end is exclusive: 0.7509 of 1000 gives 750, and 749 is the last.
test.for<{ handles: [number, number]; count: number; kept: unknown[] }>([
  { handles: [0.25, 0.75], count: 1000, kept: [250, 749] },
  { handles: [0.2509, 0.7509], count: 1000, kept: [250, 749] },
  { handles: [0.05, 0.95], count: 999, kept: [49, 948] },
  { handles: [0, 1], count: 7, kept: [0, 6] },
  { handles: [0.5, 0.51], count: 10, kept: [undefined, undefined] },
])('between $handles of $count samples lie $kept', ({ handles, count, kept }) => {
  const samples = trimmed(
    Float32Array.from({ length: count }, (_, index) => index),
    ...handles,
  )
  expect([samples[0], samples.at(-1)]).toEqual(kept)
})

test('the handles of a recording stand around what is heard, and all of silence is kept', () => {
  const silence = Array<number>(20).fill(0.02)
  // Of 43 levels, 20 to 22 are the heard part, its 0 included. Four more on each side give 20 - 4
  // = 16 and 22 + 1 + 4 = 27.
  expect(heardPart([...silence, 0.5, 0, 0.3, ...silence])).toEqual({ trimStart: 16 / 43, trimEnd: 27 / 43 })
  expect(heardPart([0.5])).toEqual({ trimStart: 0, trimEnd: 1 })
  expect(heardPart(silence)).toEqual({ trimStart: 0, trimEnd: 1 })
})

test('the levels tell loud parts from quiet ones', () => {
  const [quiet, loud, end] = computeChunkedRMS(Float32Array.of(0.01, -0.01, 1, -1, 0), 2)
  expect([quiet! < 0.2, loud, end]).toEqual([true, 1, 0])
})
