import { expect, test } from 'vitest'
import { codeOf, distinct, partsOf } from './signature'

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

test('each argument has a name of its own', () => {
  expect(distinct(['高', '高', '宽', '高2', '高'])).toEqual(['高', '高3', '宽', '高2', '高4'])
})
