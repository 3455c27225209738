// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { counterpart, type ToolMode } from './tools'

test('each tool has one that does the same in the other format', () => {
  const vector: ToolMode[] = ['BRUSH', 'LINE', 'OVAL', 'RECT', 'TEXT', 'FILL', 'ERASER', 'SELECT']
  const bitmap = vector.map(mode => `BIT_${mode}`) as ToolMode[]
  expect(vector.map(mode => counterpart(mode, 'BITMAP'))).toEqual(bitmap)
  expect(bitmap.map(mode => counterpart(mode, 'VECTOR'))).toEqual(vector)
  // A mode that already belongs to the format stays, so the prefix is never doubled.
  expect(bitmap.map(mode => counterpart(mode, 'BITMAP'))).toEqual(bitmap)
  // Reshaping has no bitmap tool of its own and falls back to selecting, so there is no way back.
  expect(counterpart('RESHAPE', 'BITMAP')).toBe('BIT_SELECT')
})
