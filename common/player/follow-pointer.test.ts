// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { followPointer } from './follow-pointer'

// The last case ends by a move without buttons, which counts as the release.
test.for([
  'pointerup',
  'pointercancel',
  // The release went elsewhere.
  'pointermove',
])('a press is followed until %s', last => {
  const [move, end] = [vi.fn(), vi.fn()]
  const fire = (type: string, buttons: number, pointerId = 1) =>
    window.dispatchEvent(new PointerEvent(type, { pointerId, buttons }))
  followPointer(new PointerEvent('pointerdown', { pointerId: 1 }), { move, end })
  fire('pointermove', 1)
  // A pen that hovers beside the finger.
  fire('pointermove', 0, 2)
  fire('pointermove', 1)
  fire(last, 0)
  fire('pointermove', 1)
  // Two moves count: the pen has another pointerId, and the final move comes after the listeners
  // are gone. The end is told once.
  expect([move.mock.calls.length, end.mock.calls.length]).toEqual([2, 1])
})
