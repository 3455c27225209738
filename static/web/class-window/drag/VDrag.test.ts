// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import VDrag from './VDrag.vue'

/**
 * Holds the callback that the component gives its observer, so that a test can announce a new size
 * itself; jsdom has no `ResizeObserver`.
 */
let roomChanges = () => {}
class Sizes {
  constructor(changed: () => void) {
    roomChanges = changed
  }
  observe() {}
  disconnect() {}
}
vi.stubGlobal('ResizeObserver', Sizes)

// The same pointer path is used for each direction; an empty string means that this side's style
// was left untouched.
test.each<['' | 'horizontal' | 'vertical', string, string]>([
  ['', '30px', '40px'],
  ['horizontal', '30px', ''],
  ['vertical', '', '40px'],
])('a box that moves %s, but not by a press', (direction, left, top) => {
  const place = document.createElement('div')
  const drag = vi.fn()
  const app = createApp(() => h(VDrag, { visible: true, mode: 'free', direction, onDrag: drag }))
  app.mount(place)
  const box = place.firstElementChild as HTMLElement
  const point = (type: string, clientX: number, clientY: number) =>
    new MouseEvent(type, { bubbles: true, buttons: 1, clientX, clientY })
  box.dispatchEvent(point('pointerdown', 0, 0))
  // A movement this small still counts as a press.
  window.dispatchEvent(point('pointermove', 1, -3))
  expect(drag).not.toHaveBeenCalled()
  window.dispatchEvent(point('pointermove', 30, 40))
  window.dispatchEvent(point('pointerup', 30, 40))
  // After the release the box must ignore the pointer, so 99 may not show up in its place.
  window.dispatchEvent(point('pointermove', 99, 99))
  expect([box.style.left, box.style.top]).toEqual([left, top])
  app.unmount()
})

// The room is 400 by 300 and the box 76 square, so the furthest places are 400 - 76 = 324 and 300
// - 76 = 224. A top of 20 already fits and stays.
test.each([
  ['left: 700px; top: 20px', ['324px', '20px']],
  // Where the student has moved it in one way only, or not at all, the page's own rules hold.
  ['top: 700px', ['', '224px']],
  ['left: calc(50% - 38px); top: 46%', ['calc(50% - 38px)', '46%']],
])('in a smaller window a box at %s stays within reach', (place, kept) => {
  const app = createApp(() => h(VDrag, { visible: true }))
  const page = document.createElement('div')
  app.mount(page)
  const box = page.firstElementChild as HTMLElement
  box.style.cssText = place
  // jsdom does no layout, so the measurements have to be defined by hand.
  const sizes = {
    offsetLeft: 700,
    offsetTop: place.includes('20px') ? 20 : 700,
    offsetWidth: 76,
    offsetHeight: 76,
  }
  const offsetParent = { clientWidth: 400, clientHeight: 300 }
  for (const [name, value] of Object.entries({ ...sizes, offsetParent }))
    Object.defineProperty(box, name, { value })
  roomChanges()
  expect([box.style.left, box.style.top]).toEqual(kept)
  app.unmount()
})
