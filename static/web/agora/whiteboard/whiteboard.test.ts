// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { BoardEntry } from '#common/school/slide-board'
import { openClassPage } from '../class-owners'
import StrokeLayer from './StrokeLayer.vue'

const pen = { color: '#073b4c', size: 5 }
const at = { x: 1, y: 2 }
const line: BoardEntry = {
  ...pen,
  method: 'drawLine',
  params: [{ begin_point: at, controlPoint: at, endPoint: at }],
}

test('an undo takes back what can be seen, past taps that have left nothing', () => {
  const { whiteboard } = openClassPage()
  const nothing: BoardEntry[] = [
    { ...pen, method: 'drawLine', params: [] },
    { ...pen, method: 'fillText', params: { val: '', ...at } },
  ]
  for (const entry of [...nothing, line, line, ...nothing]) whiteboard.draw(entry)
  const left = () => {
    whiteboard.undo()
    return whiteboard.ownStrokes
  }
  // The first undo finds the second line at index 3 and cuts there, so the unseen entries after it
  // go too. The third finds nothing that can be seen: findLastIndex gives -1, which is raised to 0
  // and empties the list. The fourth meets an empty list and changes nothing.
  expect([left(), left(), left(), left()]).toEqual([[...nothing, line], nothing, [], []])
})

test('strokes stand on the slide again when the browser has lost its graphics', () => {
  const strokeRect = vi.fn()
  // The stub stands in for the drawing context, so that painted rectangles can be counted.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({ strokeRect } as never)
  const strokes: BoardEntry[] = [1, 2].map(left => ({
    ...pen,
    method: 'mergeRect',
    params: { left, top: 3, w: 4, h: 5 },
  }))
  const root = document.createElement('div')
  createApp(StrokeLayer, { strokes, width: 900, height: 500 }).mount(root)
  expect(strokeRect).toHaveBeenCalledTimes(2)
  // Such an event does not bubble, so it has to go to the element itself. Both strokes are painted
  // once more: 2 + 2 calls.
  root.firstElementChild!.dispatchEvent(new Event('contextrestored'))
  expect(strokeRect).toHaveBeenCalledTimes(4)
})
