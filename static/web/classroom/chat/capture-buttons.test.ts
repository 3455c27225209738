/*
 * Checks where a bar of 170 by 50 lands on a page 800 high: a cut ending at 790 leaves no room
 * below, so top is 500 - 50 = 450.
 */
import { expect, test } from 'vitest'
import { placeButtons } from './capture-buttons'

test.each([
  ['below', { right: 400, top: 100, bottom: 300 }, { left: 230, top: 300 }],
  ["above at the page's foot", { right: 400, top: 500, bottom: 790 }, { left: 230, top: 450 }],
  ['inside when the whole page is cut', { right: 1280, top: 0, bottom: 800 }, { left: 1110, top: 750 }],
  ['at the left edge', { right: 90, top: 100, bottom: 300 }, { left: 0, top: 300 }],
])('the buttons stand %s', (_name, cut, place) => expect(placeButtons(cut, 800)).toEqual(place))
