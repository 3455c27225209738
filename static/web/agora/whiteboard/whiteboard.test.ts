// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { BoardEntry } from '#common/school/slide-board'
import { openClassPage } from '../class-owners'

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
  expect([left(), left(), left(), left()]).toEqual([[...nothing, line], nothing, [], []])
})
