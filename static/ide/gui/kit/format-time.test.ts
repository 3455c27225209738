/*
 * Checks that hundredths are cut, minutes may pass 99, and negative or NaN input reads as zero.
 */
import { expect, test } from 'vitest'
import { formatTime } from './format-time'

test.for([
  [59.999, '00:59.99'],
  [60, '01:00.00'],
  [0.5, '00:00.50'],
  [0.05, '00:00.05'],
  [65.4, '01:05.40'],
  [6000, '100:00.00'],
  [0, '00:00.00'],
  [-1, '00:00.00'],
  [Number.NaN, '00:00.00'],
] as const)('%d seconds read %s', ([seconds, text]) => {
  expect(formatTime(seconds)).toBe(text)
})
