// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { mount } from '../test-kit/mount'
import { Dial } from './Dial'
import { gaugePath, handleAt } from './dial-geometry'

// Every element measures 100 by 100, which puts the centre at (50, 50) and fits the radius of 50
// used below.
beforeEach(() => {
  // The dial's square lies at the window's upper left corner.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 100, 100))
})
afterEach(() => void vi.restoreAllMocks())

// Direction 0 lies at the right, 90 at the top, and y grows downwards.
test.for([
  [0, 100, 50],
  [90, 50, 0],
  [180, 0, 50],
  [-90, 50, 100],
] as const)('the handle at %i degrees', ([direction, x, y]) => {
  const handle = handleAt(direction, 50)
  expect(handle.x).toBeCloseTo(x)
  expect(handle.y).toBeCloseTo(y)
  // The gauge's arc ends at the point of direction 0; its sweep flag is 0 for negative directions,
  // so that it runs along the other side.
  expect(gaugePath(direction, 50)).toContain(` 0 0 ${direction < 0 ? 0 : 1} 100 50Z`)
})

test.for([
  'pointerup',
  // The release went elsewhere.
  'pointermove',
])('turning the handle adds up until %s, and a press beside it does nothing', async end => {
  const onChange = vi.fn()
  const { box, fire } = await mount(
    <Dial direction={90} radius={50} onChange={onChange} />,
    new VirtualMachine(),
  )
  // Only the handle's button begins a turn, so the move after this press finds no listener.
  await fire([box.querySelector('svg')!, 'pointerdown', 50, 0], [window, 'pointermove', 0, 50])
  expect(onChange).not.toHaveBeenCalled()

  // Starts from 90 and goes once around to 450. No step is longer than 60 degrees, so the way
  // round is clear each time.
  const around = [120, 180, 240, 300, 360, 420, 450]
  const points = around.map(direction => handleAt(direction, 50))
  await fire(
    [box.querySelector('button')!, 'pointerdown', 50, 0],
    ...points.map(({ x, y }) => [window, 'pointermove', x, y] as [Window, string, number, number]),
    [window, end, 50, 0, 0, 0],
    [window, 'pointermove', 0, 50],
  )
  // The release and the move after it add no call. `direction` stays 90 all the while, so the sum
  // comes from the drag itself.
  expect(onChange.mock.calls.map(([direction, goesOn]) => [Math.round(direction), goesOn])).toEqual(
    around.map((direction, index) => [direction, index > 0]),
  )
})
