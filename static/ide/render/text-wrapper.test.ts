/*
 * Checks where `wrapText` breaks lines, with a measure that counts characters, so the results
 * depend on no font or canvas.
 */
import { expect, test } from 'vitest'
import { wrapText } from './text-wrapper'

/** A Chinese character is two units wide, any other is one. */
const measure = (text: string) => [...text].reduce((sum, character) => sum + (character > '⺀' ? 2 : 1), 0)

// At width 10 the family emoji measures 8, three people of two and two joiners of one: it just
// fits after "kl", and "m" moves on.
test.for<[name: string, text: string, lines: string[]]>([
  ['at spaces', 'one two three four', ['one two', 'three four']],
  ['between Chinese characters, not before their commas', '你好吗你好，我很好', ['你好吗你', '好，我很好']],
  ['where the text does', 'a\n\nb', ['a', '', 'b']],
  [
    'inside a word that is too long, between whole characters',
    'abcdefghijkl👨‍👩‍👧m',
    ['abcdefghij', 'kl👨‍👩‍👧', 'm'],
  ],
  ['without what XML forbids', 'a\u0000b\ud800c', ['abc']],
])('text breaks %s', ([, text, lines]) => {
  expect(wrapText(text, 10, measure)).toEqual(lines)
})
