/*
 * Checks the sum that availableOnMac reads from an answer of `vm_stat`.
 */
import { expect, test } from 'vitest'
import { availableOnMac } from './free-memory'

test('on a Mac what the system gives away at once counts as free', () => {
  const answer = `Mach Virtual Memory Statistics: (page size of 16384 bytes)
Pages free:                                5093.
Pages active:                            203951.
Pages inactive:                          201730.
Pages speculative:                         1535.
Pages wired down:                        113120.`
  // Active and wired pages stay out: 208358 pages of 16384 bytes.
  expect(availableOnMac(answer)).toBe((5093 + 201_730 + 1535) * 16_384)
  // NaN is falsy, so freeMemory then takes `freemem()`.
  expect(availableOnMac('')).toBeNaN()
})
