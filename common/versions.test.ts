/*
 * Runs `isNewerVersion` over pairs: parts compare as numbers, so 10 beats 7, and an empty version
 * gives false.
 */
import { expect, test } from 'vitest'
import { isNewerVersion } from './versions'

test.for([
  ['1.27.10', '1.27.7', true],
  ['1.27.7', '1.27.10', false],
  ['1.27', '1.27.0', false],
  ['1.27.0', '1.27', true],
  ['1.27.0', '1.27.0', false],
  ['', '1', false],
  ['1', '', false],
] as const)('%s is newer than %s: %s', ([a, b, newer]) => expect(isNewerVersion(a, b)).toBe(newer))
