/*
 * Takes the answers of the built-in array methods, removes those methods, and expects the same
 * answers from the replacements that the import puts in their place.
 */
import { expect, test } from 'vitest'

const list = () => [3, 1, 10, 2]
const calls: [string, () => unknown][] = [
  ['turned round', () => list().toReversed()],
  ['sorted as text', () => list().toSorted()],
  ['sorted by number', () => list().toSorted((one, other) => one - other)],
  ['without one', () => list().toSpliced(1, 1)],
  ['without the rest', () => list().toSpliced(-3)],
  ['with more', () => list().toSpliced(1, 2, 7, 8, 9)],
  ['with another', () => list().with(-1, 5)],
]

test('what an older browser lacks answers as it does in a newer one', async () => {
  const expected = calls.map(([, call]) => call())
  // Kept whole, so that the built-in methods return with their own attributes even when an
  // expectation fails.
  const own = Object.getOwnPropertyDescriptors(Array.prototype)
  const names = ['toReversed', 'toSorted', 'toSpliced', 'with'] as const
  for (const name of names) delete (Array.prototype as Partial<unknown[]>)[name]
  try {
    // Must follow the deletion: the module fills in only names that are missing, and does so once,
    // when it is first loaded.
    await import('./older-browsers')
    expect(calls.map(([, call]) => call())).toEqual(expected)
    expect(() => list().with(4, 5)).toThrow(RangeError)
    for (const key in list()) expect(names).not.toContain(key)
  } finally {
    for (const name of names) Object.defineProperty(Array.prototype, name, own[name])
  }
})
