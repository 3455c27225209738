/*
 * Splits colours into tones and expects joining them to restore each.
 */
import { expect, test } from 'vitest'
import { colorOf, tonesOf } from './tones'

test.for(['#ff8fc7', '#3a3f5c', '#ffffff', '#000000', '#8b91ad'])('%s is the same in its tones', color => {
  expect(colorOf(tonesOf(color))).toBe(color)
})
