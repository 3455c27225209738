// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createApp, h } from 'vue'
import VDrag from './VDrag.vue'

test.each<['' | 'horizontal' | 'vertical', string, string]>([
  ['', '30px', '40px'],
  ['horizontal', '30px', ''],
  ['vertical', '', '40px'],
])('a box that moves %s', (direction, left, top) => {
  const place = document.createElement('div')
  const app = createApp(() => h(VDrag, { visible: true, mode: 'free', direction }))
  app.mount(place)
  const box = place.firstElementChild as HTMLElement
  const point = (type: string, clientX: number, clientY: number) =>
    new MouseEvent(type, { bubbles: true, clientX, clientY })
  box.dispatchEvent(point('pointerdown', 0, 0))
  window.dispatchEvent(point('pointermove', 30, 40))
  window.dispatchEvent(point('pointerup', 30, 40))
  window.dispatchEvent(point('pointermove', 99, 99))
  expect([box.style.left, box.style.top]).toEqual([left, top])
  app.unmount()
})
