/*
 * Feeds `isWholePng` one tiny PNG whole, extended, cut short or with a single bit changed: it may
 * pass only if it is undamaged up to its end part.
 */
import { expect, test } from 'vitest'
import { isWholePng } from './picture'

const point = Uint8Array.from(
  atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
  letter => letter.charCodeAt(0),
)
/**
 * Flips the lowest bit in a copy: at place 8 that turns the first part's length from 13 into
 * 16777229.
 */
const changed = (place: number) => point.with(place, point[place]! ^ 1)

test.each([
  ['a whole picture', point, true],
  ['one with something behind it', Uint8Array.of(...point, 1, 2, 3), true],
  ['one that was cut off', point.slice(0, -6), false],
  ['one without its end', point.slice(0, -12), false],
  ['a changed pixel', changed(43), false],
  ['a length beyond the file', changed(8), false],
  ['another kind of file', changed(1), false],
  ['nothing', new Uint8Array(), false],
])('%s', (_name, bytes, isWhole) => expect(isWholePng(bytes)).toBe(isWhole))
