/*
 * Checks where monitors are placed and how the layout's reducer treats good and bad actions. The
 * placement functions are called directly with small layouts, while the reducer is fed one action
 * after another by hand, without a store. Most cases start from `one`, a layout with a single
 * monitor that reaches from 5, 5 to 105, 35.
 */
import { expect, test, vi } from 'vitest'
import {
  addMonitorRect,
  getClearPosition,
  getInitialPosition,
  type MonitorLayout,
  monitorLayout,
  moveMonitorRect,
  removeMonitorRect,
  resizeMonitorRect,
} from './monitor-layout'

const at = (x: number, y: number) => ({ x, y })
const rect = (x: number, y: number, width = 100, height = 30) => ({
  upperStart: at(x, y),
  lowerEnd: at(x + width, y + height),
})
const one: MonitorLayout = { monitors: { a: rect(5, 5) }, savedMonitorPositions: {} }

// The new monitor's box with its padding starts at row 35, where the first monitor ends, so the
// monitor itself lands at y 40. With a width of 800 the box fits nowhere within 720, and the first
// free corner is taken all the same.
test.for([
  ['a saved place', { ...one, savedMonitorPositions: { b: at(300, 200) } }, 100, 30, rect(300, 200)],
  ['nothing there yet', { monitors: {}, savedMonitorPositions: {} }, 100, 30, rect(5, 5)],
  ['below the first', one, 100, 30, rect(5, 40)],
  ['too wide: the first corner that is free', one, 800, 30, rect(5, 40, 800)],
] as const)('a new monitor, %s', ([, layout, width, height, place]) => {
  expect(getInitialPosition(layout as MonitorLayout, 'b', width, height)).toEqual(place)
})

test('a monitor that would grow over another one finds a free place', () => {
  const two: MonitorLayout = { ...one, monitors: { a: rect(5, 5), b: rect(5, 40) } }
  // At height 35 the monitor ends at y 40, just where `b` begins, and touching is allowed. At
  // height 60 it would end at 65 and cover `b`, so it goes below `b`: 70 plus the padding of 5.
  expect(getClearPosition(two, 'a', 100, 35)).toBeUndefined()
  expect(getClearPosition(two, 'a', 100, 60)).toEqual(at(5, 75))
})

test('a monitor moves, grows and goes, and its place is remembered', () => {
  const moved = monitorLayout(one, moveMonitorRect('a', 50, 60))
  expect(moved).toEqual({ monitors: { a: rect(50, 60) }, savedMonitorPositions: { a: at(50, 60) } })
  const grown = monitorLayout(moved, resizeMonitorRect('a', 200, 40))
  expect(grown.monitors.a).toEqual(rect(50, 60, 200, 40))
  expect(monitorLayout(grown, removeMonitorRect('a'))).toEqual({
    monitors: {},
    savedMonitorPositions: { a: at(50, 60) },
  })
})

test.for([
  [addMonitorRect('a', at(0, 0), at(1, 1)), "Can't add monitor, monitor with id a already exists."],
  [addMonitorRect('b', at(9, 0), at(1, 1)), 'Monitor rectangle not formatted correctly'],
  [moveMonitorRect('b', 1, 1), "Can't move monitor, monitor with id b does not exist."],
  [moveMonitorRect('a', Number.NaN, 1), 'Monitor rectangle not formatted correctly'],
  [resizeMonitorRect('a', 0, 1), 'Monitor rectangle not formatted correctly'],
  [removeMonitorRect('b'), "Can't remove monitor, monitor with id b does not exist."],
  [moveMonitorRect('a', 5, 5), undefined],
  [resizeMonitorRect('a', 100, 30), undefined],
] as const)('%o leaves the layout as it is', ([action, reason]) => {
  const error = vi.spyOn(console, 'error').mockReturnValue()
  // `toBe` asks for the very same object, since a copy with equal content would count as a change
  // of state.
  expect(monitorLayout(one, action)).toBe(one)
  expect(error.mock.calls).toEqual(reason ? [[reason]] : [])
  error.mockRestore()
})
