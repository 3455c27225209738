// @vitest-environment jsdom
import paper from 'paper/dist/paper-core'
import { beforeEach, expect, test } from 'vitest'
import { stubCanvas } from '#ide/paint/test-kit/canvas'
import type { ToolMode } from '#ide/paint/tools/tools'
import { modals } from '../store/modals'
import { createIdeStore } from '../store/store'
import { addPaintState } from './paint-state'
import { Painting } from './painting'

/**
 * The path goes 50 right, 50 down and back to its start: one triangle, the only shape until a test
 * draws.
 */
const costume = {
  image: '<svg xmlns="http://www.w3.org/2000/svg"><path d="M0 0h50v50z"/></svg>',
  imageFormat: 'svg',
}
const stage = { widthDefault: 960, heightDefault: 720 }
let painting: Painting
let canvas: HTMLCanvasElement
let textBox: HTMLTextAreaElement

// Each test gets its own store and painting, fitted to the stage but with no costume opened yet.
beforeEach(() => {
  stubCanvas()
  // Elements in jsdom have no setPointerCapture, so an empty one is put in.
  canvas = Object.assign(document.createElement('canvas'), { setPointerCapture() {} })
  const store = createIdeStore({ modals }, { locales: {} as never, api: {} as never })
  addPaintState(store)
  textBox = document.createElement('textarea')
  painting = new Painting(store, { canvas, box: document.createElement('div'), textBox })
  painting.fit(stage)
})

const open = () => painting.open(costume)
/**
 * Paper puts a new path into the active layer by itself, so making it is the whole change.
 */
const draw = () => painting.edit(() => void new paper.Path.Circle({ center: [90, 90], radius: 20 }))
const undo = () => painting.step(-1)
const redo = () => painting.step(1)

/** Somebody reads the project. */
const read = () => void painting.unwritten(false)

/**
 * With buttons at 1 the finger is down, at 0 nothing is pressed.
 */
const touch = (type: string, x: number, y: number, buttons = 1) =>
  canvas.dispatchEvent(new PointerEvent(type, { pointerId: 2, clientX: x, clientY: y, buttons }))
const press = () => touch('pointerdown', 50, 50)
const pull = () => touch('pointermove', 90, 90)
const letGo = () => touch('pointerup', 90, 90)
const hold = (mode: ToolMode) => () => painting.hold(mode)
/**
 * A value set by script fires no event, so the input event is sent by hand.
 */
const type = () => {
  textBox.value += '好'
  textBox.dispatchEvent(new Event('input'))
}

// Each row names a state, the steps that lead there and whether a close then has a picture to
// write. Two draws and two undos are back at the opened drawing, so nothing is written. A read
// moves that mark: after draw, read and undo the board differs from what was read, and it is
// written.
test.each([
  ['opened', [open], false],
  ['drawn on', [open, draw], true],
  ['drawn on, and taken back', [open, draw, draw, undo, undo], false],
  ['taken back, and done again', [open, draw, undo, redo], true],
  ['taken back, and drawn on otherwise', [open, draw, undo, draw], true],
  ['drawn on, then another one opened', [open, draw, open], false],
  ['drawn on, read, and left alone', [open, draw, read], false],
  ['read, and taken back', [open, draw, read, undo], true],
  [
    'read while a text was typed that was taken back',
    [open, hold('TEXT'), press, letGo, type, read, undo],
    true,
  ],
  [
    'read during a stroke that was taken back',
    [open, draw, hold('BRUSH'), press, pull, read, letGo, undo],
    true,
  ],
  ['not there yet', [() => void open()], false],
  ['not there yet, after one that was drawn on', [open, draw, () => void open()], false],
  ['no picture', [() => painting.open({ image: 'data:,', imageFormat: 'png' }).catch(() => {})], false],
])('whether a close writes a costume that was %s', async (_, steps, writes) => {
  // An open is waited for here, except where a row wraps it in void: then the close comes while it
  // is still under way.
  for (const step of steps) await step()
  expect(!!(await painting.finished(false))).toBe(writes)
})

test('who paints on after the browser has emptied the board without a word loses nothing more', async () => {
  // Decides the alpha of the one pixel that the stub gives back: 0 for an emptied board, 255 for a
  // filled one.
  let isEmpty = false
  // All canvases share it.
  Object.assign(canvas.getContext('2d')!, {
    getImageData: () => ({ data: [0, 0, 0, isEmpty ? 0 : 255] }),
    fillRect: () => (isEmpty = false),
  })
  await open()
  draw()
  isEmpty = true
  expect(painting.unwritten(false)).toBeUndefined()
  // Painting on has to lead to a fillRect, which alone sets isEmpty back to false.
  press()
  letGo()
  expect(painting.unwritten(false)).toBeDefined()
})

test('a close waits for a conversion, and fails with it', async () => {
  await open()
  draw()
  // This browser shows no pictures.
  const converting = painting.convert('BITMAP')
  // Awaited together, so that neither rejection is left without a handler.
  await Promise.all([
    expect(painting.finished(false)).rejects.toThrow(),
    expect(converting).rejects.toThrow(),
  ])
  // The failed conversion has left the drawing as it was: still SVG text with its path.
  expect((await painting.finished(false))!.image).toContain('<path')
})

test('a close waits for no picture of the library, and hears no more of it', async () => {
  await open()
  draw()
  // The executor of a promise runs at once, so this is the real reject long before it is called.
  let fail = (_: Error) => {}
  const adding = painting.add(new Promise((_, reject) => (fail = reject)))
  expect(await painting.finished(false)).toBeDefined()
  painting.dispose()
  fail(new Error('away'))
  // Has to resolve although the material failed; a rejection would fail the test here.
  await adding
})

test('a stroke that the system breaks off ends where the finger was', async () => {
  const strokes = []
  // The last two ends name places that must not count: a stroke drawn on to 0, 0 or 200, 200 would
  // have other bounds.
  for (const [end, x, y] of [
    ['pointerup', 90, 90],
    // It names no place.
    ['pointercancel', 0, 0],
    // The release went elsewhere.
    ['pointermove', 200, 200],
  ] as const) {
    await open()
    painting.hold('BRUSH')
    touch('pointerdown', 50, 50)
    touch('pointermove', 90, 90)
    touch(end, x, y, 0)
    strokes.push(paper.project.activeLayer.lastChild.bounds.toString())
  }
  // Equal texts fall together in a Set, so one entry means three equal strokes.
  expect(new Set(strokes)).toHaveLength(1)
})

test('what was deleted while it was held is there again after one step back', async () => {
  await open()
  const { children } = paper.project.activeLayer
  // Pointer events count in pixels of the view, the shape in units of the board.
  const { x, y } = paper.view.projectToView(children[0]!.bounds.center)
  hold('SELECT')()
  touch('pointerdown', x, y)
  touch('pointermove', x + 9, y)
  painting.deleteSelected()
  expect(children).toHaveLength(0)
  touch('pointerup', x + 9, y)
  // The release after the deletion must not leave a step of its own, which would use up this undo.
  undo()
  expect(paper.project.activeLayer.children).toHaveLength(1)
})
