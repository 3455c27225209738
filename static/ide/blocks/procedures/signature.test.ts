/*
 * Pins down how codes split and rejoin, and which numbers make equal argument names and taken
 * codes unique.
 */
import { expect, test } from 'vitest'
import { codeOf, distinct, freeCode, partsOf } from './signature'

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
  // The second name skips 2, which a later entry already holds; the last one then finds 3 used
  // too.
  expect(distinct(['高', '高', '宽', '高2', '高'])).toEqual(['高', '高3', '宽', '高2', '高4'])
})

test.for([
  ['积木名称', '积木名称'],
  ['跳', '跳3'],
  ['向 %s 跑 %b', '向2 %s 跑 %b'],
  ['%s 次', '%s 次2'],
  ['%s', '%s 2'],
  ['100\\%', '100\\%2'],
] as const)('beside others, %s becomes %s', ([wanted, code]) => {
  // Both "跳" and "跳2" are taken, hence "跳3".
  const taken = ['跳', '跳2', '向 %s 跑 %b', '%s 次', '%s', '100\\%']
  expect(freeCode(wanted, taken)).toBe(code)
})
