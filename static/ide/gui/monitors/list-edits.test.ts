/*
 * Checks the list edits by their results: a table compares the edited list and the row that
 * becomes active with expected ones, and a second test covers writing typed text back. The cases
 * share one fixture list, so they rely on edits copying it.
 */
import { expect, test } from 'vitest'
import { activate, append, commit, insert, remove, step } from './list-edits'

const items = ['a', 'b', 'c']
const row = { index: 1, text: 'b' }
const typed = { index: 1, text: 'x' }

test.each([
  ['Enter', insert(items, typed, false), ['a', 'x', '', 'c'], 2],
  ['Enter with Shift', insert(items, typed, true), ['a', '', 'x', 'c'], 1],
  ['down', step(items, typed, 1), ['a', 'x', 'c'], 2],
  ['down from the last row', step(items, { index: 2, text: 'c' }, 1), items, 0],
  ['up from the first row', step(items, { index: 0, text: 'a' }, -1), items, 2],
  ['remove', remove(items, row), ['a', 'c'], 1],
  ['remove the last row', remove(items, { index: 2, text: 'c' }), ['a', 'b'], 1],
  ['remove the only row', remove(['a'], { index: 0, text: 'a' }), [], undefined],
  ['add', append(items), ['a', 'b', 'c', ''], 3],
  ['a row that has gone', activate(items, 3), items, undefined],
])('%s', (_name, edited, expected, index) => {
  expect(edited.items).toEqual(expected)
  // An undefined index stands for no active row, as after the only row is removed.
  expect(edited.row?.index).toBe(index)
  expect(edited.row?.text).toBe(index === undefined ? undefined : expected[index])
})

test('a row that the program has taken away meanwhile is not written', () => {
  expect(commit(['a'], typed)).toEqual(['a'])
  // What was not changed keeps its kind.
  const numbers = [1, 2]
  // String(2) equals the typed '2', so commit returns the very same array, which toBe checks by
  // identity.
  expect(commit(numbers, { index: 1, text: '2' })).toBe(numbers)
  expect(items).toEqual(['a', 'b', 'c'])
})
