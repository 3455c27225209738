/*
 * Types key sequences into the keypad's text and checks the final text as well as the number after
 * each key.
 */
import { expect, test } from 'vitest'
import { type KeypadKey, numberIn, pressKey } from './keypad-keys'

test.for<[string, string, (number | undefined)[]]>([
  ['- 5', '-5', [undefined, -5]],
  ['0', '0', [0]],
  ['0 0 5', '5', [0, 0, 5]],
  ['- 0 5', '-5', [undefined, 0, -5]],
  ['1 0 0', '100', [1, 10, 100]],
  ['7 Delete', '', [7, undefined]],
  ['- 1 2 Delete', '-1', [undefined, -1, -12, -1]],
  ['1 2 -', '12', [1, 12, 12]],
])('the keys %s give "%s"', ([keys, text, values]) => {
  // Carried from key to key, as pressKey keeps nothing itself; undefined stands for an empty text
  // or a lone minus.
  let typed = ''
  const reported = keys.split(' ').map(key => {
    typed = pressKey(typed, key as KeypadKey)
    return numberIn(typed)
  })
  expect(typed).toBe(text)
  expect(reported).toEqual(values)
})
