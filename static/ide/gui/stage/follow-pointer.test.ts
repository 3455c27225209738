// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { followPointer } from './follow-pointer'

/**
 * The mock's factory is moved above the imports and can only use what is hoisted too. It reads the
 * renderer at each call, so setUp can put in a new one.
 */
const stage = vi.hoisted(() => ({ renderer: {} as { canvas: HTMLCanvasElement; [key: string]: unknown } }))
vi.mock('./stage-renderer', () => ({ stageRenderer: () => stage.renderer }))

beforeEach(() => {
  // Both the long press and the delayed end of a drag depend on timers.
  vi.useFakeTimers()
  window.focus = () => {}
})
afterEach(() => void vi.useRealTimers())

/** A stage of 960 by 720 units in a box of half that size, full of the sprite "cat", which stands in the middle. */
function setUp() {
  const canvas = document.createElement('canvas')
  // jsdom does no layout and would report 0. With 480 pixels for 960 units, one pixel is two
  // units.
  Object.defineProperties(canvas, { clientWidth: { value: 480 }, clientHeight: { value: 360 } })
  // jsdom does not implement pointer capture.
  canvas.setPointerCapture = () => {}
  document.body.replaceChildren(canvas)
  // The drawable picked is always 7, whatever the place; seen.id alone decides which target that
  // is.
  stage.renderer = { canvas, pick: () => 7, getNativeSize: () => [960, 720] }

  // The first entry is the original, which a press on the clone is expected to open.
  const sprite = { clones: [{ id: 'cat' }, { id: 'clone' }] }
  const targets: Record<string, object> = {
    cat: { id: 'cat', x: 0, y: 0, isLock: false, draggable: false, sprite },
    clone: { id: 'clone', x: 0, y: 0, isLock: false, draggable: false, sprite },
  }
  /** Which of both is under the pointer. */
  const seen = { id: 'cat' }
  // One list for all the calls, so the tests also check the order between them.
  const calls: unknown[][] = []
  let stop = () => {}
  const heard =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args])
  const vm = {
    getTargetIdForDrawableId: () => seen.id,
    runtime: { getTargetById: (id: string) => targets[id] },
    emitTargetsUpdate() {},
    // Ignores the event's name and keeps the last listener, which stop() then plays.
    on: (_: string, listener: () => void) => {
      stop = listener
      return () => {}
    },
    postIOData: heard('input'),
    postSpriteInfo: heard('info'),
    startDrag: heard('start'),
    stopDrag: heard('stop'),
    setEditingTarget: heard('edit'),
  }
  // followPointer gets this very object at each question, so a test can change it midway.
  const situation = { isEditing: true, isToggleOn: false, areScriptsRunning: false }
  const end = followPointer(vm as unknown as VirtualMachine, { situation: () => situation })
  const fire = (type: string, clientX: number, clientY: number, button = 0, buttons = 1) =>
    canvas.dispatchEvent(
      new PointerEvent(type, {
        ...{ clientX, clientY, button, buttons },
        ...{ isPrimary: true, bubbles: true, pointerId: 1 },
      }),
    )
  /** What the VM has heard since the last question. */
  const since = () => calls.splice(0)
  return { fire, since, situation, seen, end, canvas, stop: () => stop() }
}

/**
 * The input carries pixels of the canvas, not units of the stage; the canvas begins at 0, so they
 * equal the client coordinates.
 */
const at = (x: number, y: number, more = {}) => [
  'input',
  'mouse',
  { x, y, canvasWidth: 480, canvasHeight: 360, ...more },
]
const lifted = [
  ['start', 'cat'],
  ['info', { visible: true }],
]

test('a sprite is dragged from where it was taken, and the drop comes before the release', () => {
  const { fire, since } = setUp()
  fire('pointerdown', 100, 100)
  // Three pixels still count as a press. The fourth lifts the sprite and moves it by 4 times 2, to
  // x 8.
  fire('pointermove', 103, 100)
  expect(since()).toEqual([at(100, 100, { isDown: true }), at(103, 100)])
  fire('pointermove', 104, 100)
  expect(since()).toEqual([...lifted, ['info', { x: 8, y: 0, force: true, ignore: true }], at(104, 100)])
  // From the start it is 10 pixels right and 10 up, which gives 20 and 20, as y grows upwards on
  // the stage.
  fire('pointerup', 110, 90)
  expect(since()).toEqual([
    ['info', { visible: true, x: 20, y: 20, force: true, ignore: false }],
    at(110, 90, { isDown: false, wasDragged: true }),
  ])
  // The VM hears the end of the drag 60 milliseconds after the drop: nothing at 59, the stop at
  // 60.
  vi.advanceTimersByTime(59)
  expect(since()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(since()).toEqual([['stop', 'cat']])
})

test('a sprite whose release was never heard sticks to the pointer no longer than to its next move', () => {
  const { fire, since } = setUp()
  fire('pointerdown', 100, 100)
  fire('pointermove', 104, 100)
  since()
  // A move with no buttons held shows that the release was missed, so the drop and the release are
  // made up for before the move itself.
  fire('pointermove', 110, 90, 0, 0)
  expect(since()).toEqual([
    ['info', { visible: true, x: 20, y: 20, force: true, ignore: false }],
    at(110, 90, { isDown: false, wasDragged: true }),
    at(110, 90),
  ])
  vi.advanceTimersByTime(60)
  since()
  fire('pointermove', 120, 90, 0, 0)
  expect(since()).toEqual([at(120, 90)])
})

test('a drop outside the stage leaves the sprite at its last place', () => {
  const { fire, since } = setUp()
  fire('pointerdown', 100, 100)
  // Holding still for 400 milliseconds lifts the sprite too, without any move.
  vi.advanceTimersByTime(400)
  expect(since()).toEqual([at(100, 100, { isDown: true }), ...lifted])
  // 500 lies beyond the width of 480, so the sprite is told no x and y and only becomes visible
  // again.
  fire('pointerup', 500, 100)
  expect(since()).toEqual([['info', { visible: true }], at(500, 100, { isDown: false, wasDragged: true })])
})

test('a short press chooses the sprite, also by touch; the right button and a running program do not', () => {
  const { fire, since, situation, seen } = setUp()
  const press = (button = 0) => {
    fire('pointerdown', 10, 10, button)
    // Longer than the 400 milliseconds of a long press, to show that the right button does not
    // lift the sprite either.
    if (button) vi.advanceTimersByTime(500)
    fire('pointerup', 10, 10, button)
    return since()
  }
  const records = [at(10, 10, { isDown: true }), at(10, 10, { isDown: false, wasDragged: false })]
  expect(press()).toEqual([...records, ['edit', 'cat']])
  // What is made for a clone would go with it.
  seen.id = 'clone'
  expect(press()).toEqual([...records, ['edit', 'cat']])
  expect(press(2)).toEqual(records)
  situation.isToggleOn = true
  expect(press()).toEqual(records)
})

test('a stop in the middle of a drag ends it, and the release is no click', () => {
  const { fire, since, stop } = setUp()
  fire('pointerdown', 10, 10)
  fire('pointermove', 50, 50)
  since()
  stop()
  // A stop has no pointer position, so x and y are absent, and the drag ends at once without the
  // 60 milliseconds.
  expect(since()).toEqual([
    ['input', 'mouse', { canvasWidth: 480, canvasHeight: 360, isDown: false, wasDragged: true }],
    ['stop', 'cat'],
  ])
  // The button is still down, but these are plain moves now, and no "edit" follows the release.
  fire('pointermove', 60, 60)
  fire('pointerup', 60, 60)
  expect(since()).toEqual([at(60, 60), at(60, 60, { isDown: false, wasDragged: false })])
})

test('the wheel, and a stage that goes away in the middle of a drag', () => {
  const { fire, since, end, canvas } = setUp()
  canvas.dispatchEvent(new WheelEvent('wheel', { deltaX: 1, deltaY: -3 }))
  expect(since()).toEqual([['input', 'mouseWheel', { deltaX: 1, deltaY: -3 }]])
  fire('pointerdown', 10, 10)
  fire('pointermove', 50, 50)
  since()
  // The drag is ended at once without any mouse input, and the later move shows that the canvas is
  // no longer listened to.
  end()
  expect(since()).toEqual([['stop', 'cat']])
  fire('pointermove', 60, 60)
  expect(since()).toEqual([])
})
