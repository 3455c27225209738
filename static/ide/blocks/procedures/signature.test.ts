import { expect, test } from 'vitest'
import { codeOf, partsOf } from './signature'

test('a signature falls into words and arguments, and back', () => {
  const parts = partsOf('跳 %s 次 %b 100\\%')
  expect(parts).toEqual([
    { label: '跳' },
    { type: 's', index: 0 },
    { label: '次' },
    { type: 'b', index: 1 },
    { label: '100%' },
  ])
  expect(codeOf(parts)).toBe('跳 %s 次 %b 100\\%')
})
