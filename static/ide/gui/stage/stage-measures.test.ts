/*
 * Checks the calculations behind the stage: who may be dragged, where a pointer is, where grid
 * lines fall and where a sprite's frame lies. Each test passes plain numbers and objects, so none
 * sets up a canvas or a VM.
 */
import { expect, test } from 'vitest'
import { gridLines } from './grid-picture'
import { mayDrag } from './may-drag'
import { readoutOf, toStagePoint } from './pointer-geometry'
import { targetFrame } from './target-frame'

test.each([
  ['a sprite in the editor', {}, {}, true],
  ['a locked one', { isLock: true, draggable: true }, {}, false],
  ['while the run button is on', {}, { isToggleOn: true }, false],
  ['while a clicked script runs', {}, { areScriptsRunning: true }, false],
  ['in full screen, or without the editor', {}, { isEditing: false }, false],
  [
    'a draggable one while the program runs',
    { draggable: true },
    { isToggleOn: true, isEditing: false },
    true,
  ],
  ['a locked one that the program lets go', { isLock: true, draggable: true }, { isEditing: false }, false],
])('who can be dragged: %s', (_name, target, situation, expected) => {
  // These defaults allow the drag, so a row that changes a single flag of the situation shows that
  // this flag alone forbids it.
  const resting = { isEditing: true, isToggleOn: false, areScriptsRunning: false }
  expect(mayDrag({ isLock: false, draggable: false, ...target }, { ...resting, ...situation })).toBe(expected)
})

test('a point of the box on the stage, and what the readout shows of it', () => {
  const stage = { width: 960, height: 720 }
  expect(toStagePoint([360, 90], { width: 480, height: 360 }, stage)).toEqual([240, 180])
  // x is rounded down and y up, so -0.5 gives -1 and 0.5 gives 1. Exactly half the width or height
  // already counts as outside.
  expect([
    readoutOf(479.9, -10.2, stage),
    readoutOf(480, 0, stage),
    readoutOf(0, -360, stage),
    readoutOf(-0.5, 0.5, stage),
  ]).toEqual([
    [479, -10],
    ['-', '-'],
    ['-', '-'],
    [-1, 1],
  ])
})

test('the grid has a number at every hundredth unit, on every screen', () => {
  const numbers = (pixels: number, ratio: number) =>
    gridLines(pixels, ratio)
      .filter(({ isStrong }) => isStrong)
      .map(({ at, units }) => [units, at])
      .sort(([one], [other]) => one! - other!)
  // Strong lines come at 5 * 20 = 100 units. `gridLines` goes outwards from the middle on each
  // side, hence the sorting above.
  const wide = [-400, -300, -200, -100, 100, 200, 300, 400]
  expect(numbers(960, 1)).toEqual(wide.map(units => [units, 480 + units]))
  expect(numbers(1920, 2)).toEqual(wide.map(units => [units, 960 + 2 * units]))
  expect(gridLines(960, 1)).toHaveLength(2 * 23)
})

// The box has half a pixel for each unit: (480 - 50) / 2 = 215 and (360 - 40) / 2 = 160. The
// expected corner lies 2 pixels before both, while the size stays 50 by 40.
test('the frame round a sprite', () => {
  const bounds = { left: -50, right: 50, top: 40, bottom: -40 }
  expect(targetFrame(bounds, [960, 720], { width: 480, height: 360 })).toEqual({
    left: 213,
    top: 158,
    width: 50,
    height: 40,
  })
})
