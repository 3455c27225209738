/*
 * Draws scenes without things, so the icon collection is never read, and checks only the frame:
 * 960 + 2 · 160 makes 1280, and 720 + 2 · 140 makes 1000.
 */
import { expect, test } from 'vitest'
import { day, type Scene } from './backdrops'
import { drawScene } from './pictures'

test.for<[what: string, more: Partial<Scene>, viewBox: string]>([
  ['a backdrop goes on for wide and for upright stages', {}, '-160 -140 1280 1000'],
  ['a picture with a title ends where it says', { title: '足球大师' }, '0 0 960 720'],
  ['so does one with a size of its own', { size: [640, 480] }, '0 0 640 480'],
])('%s', ([, more, viewBox]) => {
  const [, found] = / viewBox="([^"]+)"/.exec(drawScene({ sky: day, things: [], ...more }))!
  expect(found).toBe(viewBox)
})
